#pragma once

#include <array>
#include <string_view>

namespace tavix {

// POSTNET: the five bars of a digit, 1 a tall bar, 0 a short one. PLANET exchanges tall and short. Both have a tall bar
// at each end.
inline constexpr std::array<std::string_view, 10> kPostnetDigitBars = {
    "11000", "00011", "00101", "00110", "01001", "01010", "01100", "10001", "10010", "10100",
};

}  // namespace tavix
