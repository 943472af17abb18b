#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// Patch codes part stacks of documents: four bars, two of them wide, along the edges of a page. The result tells how
// the page is turned.
void ReadPatchCode(PatternScanLine& line);

}  // namespace tavix
