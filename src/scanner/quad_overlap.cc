#include "scanner/quad_overlap.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <tuple>
#include <utility>

namespace tavix {
namespace {

// Twice the signed area of the triangle from the edge `from`-`to` to `point`: its sign tells the side.
double SideOf(Point from, Point to, Point point) {
  return (static_cast<double>(to.X) - from.X) * (static_cast<double>(point.Y) - from.Y) -
         (static_cast<double>(to.Y) - from.Y) * (static_cast<double>(point.X) - from.X);
}

// The corners as they come: the box of a segment that falls from left to right is empty.
bool InBox(Point low, Point high, Point point) {
  return low.X <= point.X && point.X <= high.X && low.Y <= point.Y && point.Y <= high.Y;
}

bool SegmentsIntersect(Point a, Point b, Point c, Point d) {
  if (a == c && b == d) return true;
  double sides = SideOf(a, b, d) * SideOf(a, b, c);
  if (sides > 0) return false;
  if (std::abs(sides) < 1e-9 && (InBox(a, b, c) || InBox(a, b, d) || InBox(c, d, a) || InBox(c, d, b))) return true;
  return SideOf(c, d, a) * SideOf(c, d, b) < 0;
}

// Stretches of one line cross when they overlap and neither holds the other.
bool StretchesCross(int32_t a1, int32_t a2, int32_t b1, int32_t b2) {
  return a1 < b1 ? b1 < a2 && a2 < b2 : b1 < a1 && a1 < b2 && b2 < a2;
}

bool SegmentsCross(Point a1, Point a2, Point b1, Point b2) {
  if (a1 == a2 || b1 == b2) return false;
  auto before = [](Point p, Point q) { return std::tie(p.X, p.Y) < std::tie(q.X, q.Y); };
  if (before(a2, a1)) std::swap(a1, a2);
  if (before(b2, b1)) std::swap(b1, b2);
  if (a1.Y == a2.Y && b1.Y == b2.Y && a1.Y == b1.Y) return StretchesCross(a1.X, a2.X, b1.X, b2.X);
  if (a1.X == a2.X && b1.X == b2.X && a1.X == b1.X) return StretchesCross(a1.Y, a2.Y, b1.Y, b2.Y);
  return SegmentsIntersect(a1, a2, b1, b2);
}

bool ContainsPoint(const std::vector<Point>& polygon, Point point) {
  bool inside = false;
  for (size_t i = 0; i < polygon.size(); ++i) {
    Point left = polygon[i];
    Point right = polygon[(i + 1) % polygon.size()];
    if ((left.X < point.X) == (right.X < point.X)) continue;
    if (left.X > right.X) std::swap(left, right);
    int64_t rise = (int64_t{point.Y} - left.Y) * (int64_t{right.X} - left.X);
    int64_t run = (int64_t{point.X} - left.X) * (int64_t{right.Y} - left.Y);
    if (rise < run) inside = !inside;
  }
  return inside;
}

}  // namespace

bool QuadsOverlap(const std::vector<Point>& a, const std::vector<Point>& b) {
  if (std::is_permutation(a.begin(), a.end(), b.begin(), b.end())) return true;
  for (size_t i = 0; i < 4; ++i) {
    for (size_t j = 0; j < 4; ++j) {
      if (SegmentsCross(a[i], a[(i + 1) % 4], b[j], b[(j + 1) % 4])) return true;
    }
  }
  return ContainsPoint(a, b[0]) || ContainsPoint(b, a[0]);
}

}  // namespace tavix
