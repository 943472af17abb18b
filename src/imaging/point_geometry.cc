#include "imaging/point_geometry.h"

namespace tavix::PointGeometry {
namespace {

Point Add(Point a, Point b) { return {a.X + b.X, a.Y + b.Y}; }

Point FollowEdge(Point point, Point step, Point aside, const GrayImage& image, int threshold) {
  if (threshold <= 0) threshold = 128;
  auto is_dark = [&](Point p) { return image.Contains(p) && image.Row(p.Y)[p.X] < threshold; };
  bool start_is_dark = is_dark(point);
  auto is_open = [&](Point p) { return image.Contains(p) && is_dark(p) == start_is_dark; };

  while (true) {
    Point left = Add(point, aside);
    Point right = Add(point, {-aside.X, -aside.Y});
    if (is_open(Add(point, step))) {
      point = Add(point, step);
    } else if (is_open(left) && is_open(Add(left, step))) {
      point = Add(left, step);
    } else if (is_open(right) && is_open(Add(right, step))) {
      point = Add(right, step);
    } else {
      return point;
    }
  }
}

}  // namespace

Point FollowEdgeVertical(Point point, int step, const GrayImage& image, int threshold) {
  return FollowEdge(point, {0, step}, {-1, 0}, image, threshold);
}

Point FollowEdgeHorizontal(Point point, int step, const GrayImage& image, int threshold) {
  return FollowEdge(point, {step, 0}, {0, -1}, image, threshold);
}

}  // namespace tavix::PointGeometry
