#pragma once

#include <array>

#include "base/point.h"

namespace tavix {

// The corners of a symbol in the image.
struct Quadrilateral {
  Point TopLeft;
  Point TopRight;
  Point BottomLeft;
  Point BottomRight;

  // All coordinates are 0: no symbol.
  bool IsEmpty() const { return *this == Quadrilateral(); }
  // Around the symbol: top left, top right, bottom right, bottom left.
  std::array<Point, 4> ToArray() const { return {TopLeft, TopRight, BottomRight, BottomLeft}; }

  friend bool operator==(const Quadrilateral&, const Quadrilateral&) = default;
};

// Four points in the order of whoever made them; those of two quadrilaterals belong together by position.
using QuadrilateralF = std::array<PointF, 4>;

}  // namespace tavix
