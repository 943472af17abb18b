#pragma once

#include "readers/location/symbol_lines.h"

namespace tavix {

// Reads bars that are but a few pixels high wherever they stand in the picture. Keeps only lines with a result.
void AddLowLines(SymbolLines& symbols, SymbolLines::Lines& lines);

}  // namespace tavix
