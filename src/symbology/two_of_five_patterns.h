#pragma once

#include <array>
#include <string_view>

namespace tavix {

// The 2 of 5 family: two of the five elements of a digit are wide (3). What the elements are differs:
//   Standard, IATA  five bars, a narrow space behind each
//   Interleaved     the five bars of the first digit of a pair, the five spaces between them of the second
//   Matrix          three bars and two spaces, a narrow space behind the digit
inline constexpr std::array<std::string_view, 10> kTwoOfFiveDigitWidths = {
    "11331", "31113", "13113", "33111", "11313", "31311", "13311", "11133", "31131", "13131",
};

// Start and stop of a symbol, bar first. Widths above 1 are wide.
struct TwoOfFiveGuards {
  std::string_view Start;
  std::string_view Stop;
};
inline constexpr TwoOfFiveGuards kStandard2of5Guards = {"212111", "21112"};
inline constexpr TwoOfFiveGuards kIata2of5Guards = {"1111", "211"};
inline constexpr TwoOfFiveGuards kInterleaved2of5Guards = {"1111", "311"};
inline constexpr TwoOfFiveGuards kMatrix2of5Guards = {"311111", "31111"};

}  // namespace tavix
