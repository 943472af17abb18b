#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// The add-ons of two or five digits behind EAN and UPC symbols, as results of their own.
void ReadSupplement(PatternScanLine& line);

}  // namespace tavix
