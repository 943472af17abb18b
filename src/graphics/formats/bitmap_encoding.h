#pragma once

#include <cstdint>
#include <vector>

#include "canvas/bitmap.h"

namespace tavix {

// Bitmaps into image files.
class BitmapEncoding {
 public:
  // In the smallest of the forms that hold every pixel: 1 bit for black and white, else gray or color, with alpha where
  // it is needed. Tuned for barcodes: large areas of one colour cost next to nothing. The file states the dots per
  // inch.
  static std::vector<uint8_t> ToPngBytes(const canvas::Bitmap& bitmap, float dpi_x = 96, float dpi_y = 96);

  // `quality` from 0 to 100. The file states no resolution. The format has no alpha: the picture is put on white.
  static std::vector<uint8_t> ToJpegBytes(const canvas::Bitmap& bitmap, int quality);
};

}  // namespace tavix
