#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

// One-track Pharmacode: narrow and wide bars with equal spaces between them, without any start, stop or check. Symbols
// of fewer than four bars or with bars of one kind are not read: every picture is full of such stripes.
// Those of eight bars or more of which only the first or the last is narrow are read when nothing else is asked for.
void ReadPharmacode(PatternScanLine& line);

}  // namespace tavix
