#pragma once

#include <vector>

#include "readers/common/scan_context.h"
#include "readers/common/scan_result.h"

namespace tavix {

// The rows of a Code 16K symbol of which one was read. Bars are mostly read in bands that are higher than a row, and so
// meet only some of the rows; where one lies, all others are in line with it.
std::vector<ScanResult> ReadRowsAround(const ScanResult& row, ScanContext& context);

}  // namespace tavix
