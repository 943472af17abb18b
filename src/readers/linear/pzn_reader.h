#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// German pharmacy numbers, written as Code 39.
void ReadPzn(PatternScanLine& line);

}  // namespace tavix
