#pragma once

#include <span>

#include "base/point.h"
#include "base/rectangle.h"

namespace tavix {

// The outermost points of a list; of equally far ones the first.
struct PointBounds {
  Point Top;
  Point Bottom;
  Point Left;
  Point Right;

  // Throws ArgumentException for an empty list.
  explicit PointBounds(std::span<const Point> points);

  void Include(Point point);
  // The pixels from the outermost point to the outermost point, both included.
  Rectangle GetRectangle() const;
};

}  // namespace tavix
