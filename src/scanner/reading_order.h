#pragma once

#include <vector>

#include "readers/common/scan_result.h"

namespace tavix {

// Puts results into the order in which people read a page: rows from the top down, each from left to right. A row may
// be aslant, as in a photo. An add-on stands right behind its EAN or UPC symbol, however the picture lies. Results
// whose place is not known come last.
void SortForReading(std::vector<ScanResult>& results);

}  // namespace tavix
