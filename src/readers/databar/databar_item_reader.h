#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// GS1 Databar symbols that hold the number of an article: "(01)" and 13 digits, the check digit beside them.

// Also reads Truncated symbols, which differ in nothing but their height.
void ReadDatabarOmniDirectional(PatternScanLine& line);
void ReadDatabarLimited(PatternScanLine& line);

}  // namespace tavix
