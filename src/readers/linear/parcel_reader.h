#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// Parcel numbers, written as Code 128. Every other symbol of Code 128 is reported as such.
void ReadSwissPostParcel(PatternScanLine& line);
void ReadAustralianPosteParcel(PatternScanLine& line);

}  // namespace tavix
