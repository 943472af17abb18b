#pragma once

#include <cstdint>
#include <vector>

#include "canvas/bitmap.h"

namespace tavix {

// Bitmaps into image files. No file states a resolution.
class BitmapEncoding {
 public:
  // 8-bit RGBA. Tuned for barcodes: large areas of one colour cost next to nothing.
  static std::vector<uint8_t> ToPngBytes(const canvas::Bitmap& bitmap);

  // `quality` from 0 to 100. The format has no alpha: the picture is put on white.
  static std::vector<uint8_t> ToJpegBytes(const canvas::Bitmap& bitmap, int quality);
};

}  // namespace tavix
