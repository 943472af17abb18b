#pragma once

#include "readers/common/scan_context.h"
#include "readers/common/scan_line_source.h"

namespace tavix {

// Finds the places of a picture where parallel bars lie, at any angle, and puts scan lines across them into `source`.
//
// Most lines go to the context's readers at once, so that later passes can leave out what only repeats a result. Does
// nothing when there are no readers. A place that fails costs only its own lines.
void LocateScanLines(ScanContext& context, ScanLineSource& source);

}  // namespace tavix
