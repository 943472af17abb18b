#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// Reports the text without its start and stop letters.
void ReadCodabar(PatternScanLine& line);

}  // namespace tavix
