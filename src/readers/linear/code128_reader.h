#pragma once

#include <vector>

#include "readers/linear/decoded_text.h"

namespace tavix {

// A Code 128 symbol whose check character is right.
struct Code128Symbol {
  const RowReading* Reading;
  DecodedText Decoded;  // function characters are still in the text
};

// For the readers of everything that is written as Code 128.
std::vector<Code128Symbol> ReadCode128Symbols(PatternScanLine& line);
void ReportAsCode128(PatternScanLine& line, Code128Symbol symbol);

void ReadCode128(PatternScanLine& line);

}  // namespace tavix
