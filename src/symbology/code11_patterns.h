#pragma once

#include <array>
#include <string_view>

namespace tavix {

inline constexpr std::u16string_view kCode11Characters = u"0123456789-";

// Three bars and two spaces, narrow (1) or wide (2), bar first, in the order of kCode11Characters. A narrow space
// stands between two characters.
inline constexpr std::array<std::string_view, 11> kCode11Widths = {
    "11112", "21112", "12112", "22111", "11212", "21211", "12211", "11122", "21121", "21111", "11211",
};
inline constexpr std::string_view kCode11StartStopWidths = "11221";

}  // namespace tavix
