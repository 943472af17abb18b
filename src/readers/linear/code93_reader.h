#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// Plain Code 93 has no shift characters in its data.
void ReadCode93(PatternScanLine& line);
void ReadCode93Extended(PatternScanLine& line);

}  // namespace tavix
