#include "imaging/point_bounds.h"

#include "base/exception.h"

namespace tavix {

PointBounds::PointBounds(std::span<const Point> points) {
  if (points.empty()) throw ArgumentException("A list without points has no bounds.");
  Top = Bottom = Left = Right = points[0];
  for (Point point : points) Include(point);
}

void PointBounds::Include(Point point) {
  if (point.Y < Top.Y) Top = point;
  if (point.Y > Bottom.Y) Bottom = point;
  if (point.X < Left.X) Left = point;
  if (point.X > Right.X) Right = point;
}

Rectangle PointBounds::GetRectangle() const { return {Left.X, Top.Y, Right.X - Left.X + 1, Bottom.Y - Top.Y + 1}; }

}  // namespace tavix
