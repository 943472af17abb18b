#pragma once

#include <vector>

#include "readers/common/pattern_scan_line.h"
#include "readers/linear/row_reader.h"

namespace tavix {

// What the line holds when its runs are read as `symbology`: as they stand, and, where damage is to be mended, also as
// the characters that come closest to them. A line without bars may have a profile instead, which is read then.
//
// Several types share a symbology and every line is offered more than once, so the line keeps the readings: each is
// made once. The reference stays good as long as the line.
const std::vector<RowReading>& ReadRows(PatternScanLine& line, const SymbologyDefinition& symbology);

}  // namespace tavix
