#pragma once

#include "readers/location/symbol_lines.h"

namespace tavix {

// Looks for the add-on of each article symbol in the lines that were read, where it has to stand. It is narrow, and
// lower or higher than the symbol, so that other passes may have left it out. Keeps only lines with a result.
void AddSupplementLines(const SymbolLines::Lines& read, SymbolLines& symbols, SymbolLines::Lines& lines);

}  // namespace tavix
