#pragma once

#include <array>
#include <cstddef>
#include <string_view>

namespace tavix {

// Royal Mail and Singapore Post write a character as four bars: F full, A ascender (upper half), D descender (lower
// half), T tracker (neither). The start bar is an ascender, the stop bar full.
//
// Two of the four upper halves are there and two of the lower: six ways each, 36 characters. They stand in a square, in
// which the upper halves give the row, the lower halves the column.
inline constexpr std::u16string_view kRoyalMailCharacters = u"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";

// The four bars of each of kRoyalMailCharacters.
inline constexpr std::array<std::array<char, 4>, 36> kRoyalMailBars = [] {
  constexpr std::array<std::string_view, 6> kHalves = {"0011", "0101", "0110", "1001", "1010", "1100"};
  std::array<std::array<char, 4>, 36> characters{};
  for (size_t i = 0; i < characters.size(); ++i) {
    for (size_t bar = 0; bar < 4; ++bar) {
      const bool upper = kHalves[i / 6][bar] == '1';
      const bool lower = kHalves[i % 6][bar] == '1';
      characters[i][bar] = upper ? (lower ? 'F' : 'A') : (lower ? 'D' : 'T');
    }
  }
  return characters;
}();

}  // namespace tavix
