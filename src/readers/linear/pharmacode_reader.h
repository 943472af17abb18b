#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// One-track Pharmacode: narrow and wide bars with equal spaces between them, without any start, stop or check. Symbols
// of fewer than four bars or with bars of one kind are not read: every picture is full of such stripes.
void ReadPharmacode(PatternScanLine& line);

}  // namespace tavix
