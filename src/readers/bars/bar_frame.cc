#include "readers/bars/bar_frame.h"

#include "imaging/geometry.h"

namespace tavix {

BarFrame FindBarFrame(std::span<const Point, 4> corners, const GrayImage& picture) {
  const PointF left = Geometry::GetMiddle(corners[0], corners[3]);
  const PointF right = Geometry::GetMiddle(corners[1], corners[2]);
  const PointF top = Geometry::GetMiddle(corners[0], corners[1]);
  const PointF bottom = Geometry::GetMiddle(corners[2], corners[3]);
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
