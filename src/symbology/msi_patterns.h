#pragma once

#include <array>
#include <string_view>

namespace tavix {

// MSI: a digit is four bits, highest first, each a bar and a space over three modules. 1 is a wide bar, 0 a narrow one.
inline constexpr std::array<std::string_view, 10> kMsiDigitWidths = {
    "12121212", "12121221", "12122112", "12122121", "12211212",
    "12211221", "12212112", "12212121", "21121212", "21121221",
};
inline constexpr std::string_view kMsiStartWidths = "21";
inline constexpr std::string_view kMsiStopWidths = "121";

}  // namespace tavix
