#pragma once

#include <vector>

#include "readers/common/scan_context.h"
#include "readers/common/scan_result.h"

namespace tavix {

// Sifts what was read from the lines of a picture: rows become symbols, and readings that may be chance have to show in
// the picture, too. A symbol may still be there several times, also as other types.
void ChooseLinearResults(std::vector<ScanResult>& results, ScanContext& context);

}  // namespace tavix
