#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace tavix {

// The bars of a postal code in a row, a letter each: F full, A ascender (reaches up), D descender (reaches down), T
// tracker (neither). Codes of tall and short bars, which stand on one line, have A for tall and T for short.
using BarText = std::string;

// Shorter symbols are too easily seen where there are none.
inline constexpr size_t kLeastPostalBars = 16;

// The same bars upside down.
inline BarText TurnBars(const BarText& bars) {
  BarText turned(bars.rbegin(), bars.rend());
  for (char& bar : turned) bar = bar == 'A' ? 'D' : bar == 'D' ? 'A' : bar;
  return turned;
}

// What a bar is when its upper or its lower half was misjudged.
inline char FlipUpperHalf(char bar) { return "DTFA"[std::string_view("FADT").find(bar)]; }
inline char FlipLowerHalf(char bar) { return "AFTD"[std::string_view("FADT").find(bar)]; }

}  // namespace tavix
