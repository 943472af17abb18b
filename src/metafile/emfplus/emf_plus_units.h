#pragma once

#include <cstdint>

#include "base/rectangle.h"

namespace tavix {

enum class EmfPlusUnit : uint32_t {
  World = 0,
  Display = 1,
  Pixel = 2,
  Point = 3,
  Inch = 4,
  Document = 5,
  Millimeter = 6
};

// Turns the lengths that records give in units of all kinds into pixels of the device they were made for. Both
// directions have the same resolution.
struct EmfPlusUnits {
  double DotsPerInch = 96;

  // Throws ArgumentOutOfRangeException for an unknown unit.
  double ToPixels(double length, EmfPlusUnit unit) const;
  RectangleF ToPixels(const RectangleF& rectangle, EmfPlusUnit unit) const;
};

}  // namespace tavix
