#pragma once

#include <cstdint>
#include <span>

#include "readers/common/scan_image.h"

namespace tavix {

// Decodes an image file, turning each row gray as it comes: no colour copy is held. Throws ArgumentException, which
// names the fault, when the bytes are no image.
ScanImage LoadScanImage(std::span<const uint8_t> file);

}  // namespace tavix
