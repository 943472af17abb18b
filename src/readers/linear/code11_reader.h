#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

void ReadCode11(PatternScanLine& line);

}  // namespace tavix
