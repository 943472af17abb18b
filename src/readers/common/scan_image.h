#pragma once

#include "imaging/gray_image.h"

namespace tavix {

// A picture to scan: its gray values, 0 to 255, over white, and its resolution in dots per inch.
struct ScanImage {
  GrayImage Gray;
  float HorizontalResolution = 96;
  float VerticalResolution = 96;
  // How many pixels, in both directions, stand for one of the file's own.
  int Enlargement = 1;
};

}  // namespace tavix
