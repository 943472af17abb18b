#include "readers/common/result_geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace tavix::ResultGeometry {

double PolygonArea(const std::vector<Point>& points) {
  size_t count = points.size();
  if (count < 3) return 0;
  double doubled = 0;
  for (size_t i = 0; i < count; ++i) {
    const Point& before = points[(i + count - 1) % count];
    const Point& after = points[(i + 1) % count];
    doubled += static_cast<double>(int64_t{points[i].Y} * (int64_t{before.X} - after.X));
  }
  return std::abs(doubled) * 0.5;
}

bool Contains(const ScanResult& a, const ScanResult& b) {
  return std::any_of(b.Points.begin(), b.Points.end(), [&](Point point) { return PointInPolygon(point, a.Points); });
}

double OverlapArea(const ScanResult& a, const ScanResult& b) {
  if (!a.HasFourCorners() || !b.HasFourCorners()) return 0;
  int64_t width = int64_t{std::min(a.Points[2].X, b.Points[2].X)} - std::max(a.Points[0].X, b.Points[0].X);
  int64_t height = int64_t{std::min(a.Points[2].Y, b.Points[2].Y)} - std::max(a.Points[0].Y, b.Points[0].Y);
  return width > 0 && height > 0 ? static_cast<double>(width * height) : 0;
}

}  // namespace tavix::ResultGeometry
