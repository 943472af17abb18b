#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

void ReadMsi(PatternScanLine& line);

}  // namespace tavix
