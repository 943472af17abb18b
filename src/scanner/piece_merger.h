#pragma once

#include <vector>

#include "readers/common/scan_context.h"
#include "readers/common/scan_result.h"

namespace tavix {

// A crease, a torn strip or a jump of the scanner's feed parts a linear barcode, and each of the pieces is read. This
// makes one result of them. Equal labels one above the other stay: white lies between them.
void MergePieces(std::vector<ScanResult>& results, const ScanContext& context);

}  // namespace tavix
