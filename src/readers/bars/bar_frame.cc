#include "readers/bars/bar_frame.h"

#include "imaging/geometry.h"

namespace tavix {

BarFrame FindBarFrame(std::span<const Point, 4> corners, const GrayImage& picture) {
  auto get_middle = [](Point a, Point b) { return PointF{(a.X + b.X) / 2.0f, (a.Y + b.Y) / 2.0f}; };
  const PointF left = get_middle(corners[0], corners[3]);
  const PointF right = get_middle(corners[1], corners[2]);
  const PointF top = get_middle(corners[0], corners[1]);
  const PointF bottom = get_middle(corners[2], corners[3]);
  // The diagonal crosses bars either way. On a line along a single bar a threshold of its own would find only noise.
  const int threshold = picture.GetLineThreshold(corners[0], corners[2]);
  auto count_runs = [&](PointF from, PointF to) {
    return picture.GetRunLengths(Geometry::ToPoint(from), Geometry::ToPoint(to), threshold).size();
  };
  if (count_runs(left, right) < count_runs(top, bottom)) {
    return {top, bottom, Geometry::Distance(left, right), threshold};
  }
  return {left, right, Geometry::Distance(top, bottom), threshold};
}

}  // namespace tavix
