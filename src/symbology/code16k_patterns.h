#pragma once

#include <string_view>

#include "symbology/code128_patterns.h"
#include "symbology/ean_patterns.h"

namespace tavix {

// Code 16K stacks 2 to 16 rows of five characters. The characters are those of Code 128, drawn space first, and one
// more. A character in front and one behind tell the row.
inline constexpr std::string_view kCode16KLastWidths = "211133";  // value 106

constexpr std::string_view Code16KWidths(int value) {
  return value < static_cast<int>(kCode128Widths.size()) ? kCode128Widths[value] : kCode16KLastWidths;
}

// Fills the symbol up to whole rows.
inline constexpr int kCode16KPad = 103;

// The eight row characters are the EAN digits 0 to 6 and 9.
constexpr std::string_view Code16KRowCharacterWidths(int index) { return kEanWidths[index < 7 ? index : 9]; }

// For the rows 1 to 16. In front, bar first; a bar of one module follows.
constexpr std::string_view Code16KStartWidths(int row) { return Code16KRowCharacterWidths((row - 1) % 8); }
// Behind, space first. The lower eight rows have the same starts as the upper ones, but other stops.
constexpr std::string_view Code16KStopWidths(int row) {
  return Code16KRowCharacterWidths((row <= 8 ? row - 1 : row + 3) % 8);
}

}  // namespace tavix
