#pragma once

#include <array>

namespace tavix {

// How the old Data Matrix symbols (ECC 000 to 140) write their data, by the number of the scheme in the symbol. The
// first four take several characters together as the digits of a number, the first character being the lowest digit.
struct LegacyScheme {
  int Base;         // 0: each character by itself
  int GroupLength;  // characters
  // Of a last group of 0, 1, 2 ... characters, the full one included.
  std::array<int, 7> GroupBits;
  const char* Characters;  // by digit
};

inline constexpr std::array<LegacyScheme, 6> kLegacySchemes = {{
    {11, 6, {0, 4, 7, 11, 14, 18, 21}, " 0123456789"},
    {27, 5, {0, 5, 10, 15, 20, 24}, " ABCDEFGHIJKLMNOPQRSTUVWXYZ"},
    {41, 4, {0, 6, 11, 17, 22}, " ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.,-/"},
    {37, 4, {0, 6, 11, 16, 21}, " ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"},
    {0, 1, {0, 7}, nullptr},
    {0, 1, {0, 8}, nullptr},
}};

}  // namespace tavix
