#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// GS1-128, with the trade item numbers EAN-14 and SCC-14 and the shipping container number SSCC-18 as types of their
// own. What holds no GS1 data is reported as Code 128.
void ReadGs1Code128(PatternScanLine& line);

}  // namespace tavix
