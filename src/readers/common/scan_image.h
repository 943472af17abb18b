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

// The picture turned clockwise around its middle by 0, 90, 180 or 270 degrees; throws ArgumentException for any other
// angle. It keeps its width and height: what reaches beyond them is cut off, what is not covered is white.
ScanImage RotateInFrame(ScanImage image, int degrees);

}  // namespace tavix
