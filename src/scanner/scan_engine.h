#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "readers/common/scan_result.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// Decodes an image file and reads the barcodes of these types in it. Throws ArgumentException when the bytes are no
// image, BarcodeException when there is no reader for the types.
std::vector<ScanResult> ScanPicture(std::span<const uint8_t> file, BarCodeReadType types);

// The text as callers get it. Matrix symbols carry bytes, which readers return one character each: where they are valid
// UTF-8, this is the text they spell.
std::u16string DecodeText(const ScanResult& result);

}  // namespace tavix
