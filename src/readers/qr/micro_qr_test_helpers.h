#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "readers/common/photograph_test_helpers.h"

namespace tavix {

// A Micro QR symbol of 11 to 17 modules a side. `bits` are the data and the check codewords, 0 and 1 as text; the
// format word has 15 bits.
inline DrawnSymbol DrawMicroQr(int side, int format_word, const std::string& bits) {
  DrawnSymbol symbol{side, side, std::vector<uint8_t>(side * side)};
  symbol.DrawFinder(0, 0);
  for (int i = 8; i < side; i += 2) symbol.At(i, 0) = symbol.At(0, i) = 1;
  for (int i = 0; i < 15; ++i) {
    const bool is_dark = format_word >> (14 - i) & 1;
    (i < 8 ? symbol.At(i + 1, 8) : symbol.At(8, 15 - i)) = is_dark;
  }
  const int mask = (format_word ^ 0x4445) >> 10 & 3;
  size_t bit = 0;
  for (int pair = 0; pair < side / 2; ++pair) {
    for (int i = 0; i < side; ++i) {
      const int y = pair % 2 == 0 ? side - 1 - i : i;
      for (int x : {side - 1 - 2 * pair, side - 2 - 2 * pair}) {
        if (y == 0 || (x < 9 && y < 9)) continue;
        const bool inverts[] = {y % 2 == 0, (y / 2 + x / 3) % 2 == 0, (x * y % 2 + x * y % 3) % 2 == 0,
                                ((x + y) % 2 + x * y % 3) % 2 == 0};
        symbol.At(x, y) = (bits.at(bit++) == '1') != inverts[mask];
      }
    }
  }
  return symbol;
}

}  // namespace tavix
