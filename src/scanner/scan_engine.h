#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "readers/common/scan_result.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// Decodes an image file and reads the barcodes of these types in it, with the texts that callers get. Throws
// ArgumentException when the bytes are no image, BarcodeException when there is no reader for the types.
std::vector<ScanResult> ScanPicture(std::span<const uint8_t> file, BarCodeReadType types);

}  // namespace tavix
