#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// Reports the number system, 0 or 1, and the six digits in the bars.
void ReadUpcE(PatternScanLine& line);

}  // namespace tavix
