#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// GS1 Databar Expanded: elements with their identifiers in brackets, (01)95012345678903(3103)001750.
void ReadDatabarExpanded(PatternScanLine& line);

}  // namespace tavix
