#pragma once

#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"

namespace tavix {

// A dark, straight shape that stands alone: a postal bar, a lower case l, a dash.
struct Bar {
  Vector2 Center;
  Vector2 Axis;  // of length 1, along the longer sides
  double Length;
  double Width;

  // Whether it is long enough to tell its direction.
  bool HasDirection() const { return Length >= 2 * Width; }
};

// All bars of a picture, at any angle, in one pass over its runs. Bars wider than about 12 pixels are not among them:
// they are in the reduced copies of the picture.
std::vector<Bar> FindBars(const DarkPixels& pixels);

}  // namespace tavix
