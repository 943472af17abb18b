#pragma once

#include <array>

#include "base/point.h"
#include "base/rectangle.h"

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

inline Quadrilateral GetCorners(const Rectangle& area) {
  int right = area.Right() - 1;
  int bottom = area.Bottom() - 1;
  return {{area.X, area.Y}, {right, area.Y}, {area.X, bottom}, {right, bottom}};
}

inline Point GetCenter(const Rectangle& area) { return {area.X + area.Width / 2, area.Y + area.Height / 2}; }
inline Point GetCenter(const Quadrilateral& corners) {
  return {(corners.TopLeft.X + corners.BottomRight.X) / 2, (corners.TopLeft.Y + corners.BottomRight.Y) / 2};
}

// Four points in the order of whoever made them; those of two quadrilaterals belong together by position.
using QuadrilateralF = std::array<PointF, 4>;

}  // namespace tavix
