#include "imaging/line_segment.h"

#include "imaging/geometry.h"

namespace tavix {

Point LineSegment::ProjectPoint(Point point) const {
  // Doubles hold these sums of integer products exactly for every image that fits into memory at usual proportions.
  double dx = 1.0 * P1.X - P2.X;
  double dy = 1.0 * P1.Y - P2.Y;
  double square = dx * dx + dy * dy;
  double x = P1.X * dy * dy + point.X * dx * dx + (1.0 * point.Y - P1.Y) * dx * dy;
  double y = P1.Y * dx * dx + point.Y * dy * dy + (1.0 * point.X - P1.X) * dx * dy;
  return {Geometry::ToCoordinate(x / square), Geometry::ToCoordinate(y / square)};
}

}  // namespace tavix
