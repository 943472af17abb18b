#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// Vehicle numbers, written as Code 39. The check digit is the ninth character; it stays in the text.
void ReadVin(PatternScanLine& line);

}  // namespace tavix
