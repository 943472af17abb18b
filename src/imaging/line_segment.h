#pragma once

#include "base/point.h"

namespace tavix {

struct LineSegment {
  Point P1;
  Point P2;

  // The foot of the perpendicular from a point onto the line through both ends, cut to whole pixels. A segment of one
  // point has none and gives a point far outside every image.
  Point ProjectPoint(Point point) const;
};

}  // namespace tavix
