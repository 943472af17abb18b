#pragma once

#include <vector>

#include "readers/common/scan_image.h"
#include "readers/common/scan_result.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// Reads the barcodes of these types in a picture, with the texts that callers get. Throws BarcodeException when there
// is no reader for the types.
std::vector<ScanResult> ScanPicture(ScanImage image, BarCodeReadType types);

}  // namespace tavix
