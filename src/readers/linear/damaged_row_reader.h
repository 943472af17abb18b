#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "readers/linear/row_reader.h"

namespace tavix {

// Reads a row whose elements are too blurred or damaged for ReadRow. The symbol is taken to fill the row between its
// quiet zones, so that the number of runs tells where each character lies; the pattern that comes closest to the runs
// is taken for it. Bars that have grown at the cost of the spaces, or shrunk, are set right first.
//
// Where a symbology has mandatory check characters they must be right; if they are strong, the second choice for one
// character may mend them. Else no character may be doubtful.
std::optional<RowReading> ReadDamagedRow(std::span<const int32_t> runs, const SymbologyDefinition& symbology);

}  // namespace tavix
