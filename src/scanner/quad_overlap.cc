#include "scanner/quad_overlap.h"

#include <algorithm>
#include <limits>

#include "imaging/vector2.h"

namespace tavix {
namespace {

struct Range {
  double From = std::numeric_limits<double>::max();
  double To = std::numeric_limits<double>::lowest();
};

// How far the corners reach in a direction.
Range Project(const std::vector<Point>& corners, Vector2 direction) {
  Range range;
  for (Point corner : corners) {
    const double place = Dot({static_cast<double>(corner.X), static_cast<double>(corner.Y)}, direction);
    range = {std::min(range.From, place), std::max(range.To, place)};
  }
  return range;
}

// Whether the line through a side of `a` parts the two. A side without length parts nothing.
bool HasPartingSide(const std::vector<Point>& a, const std::vector<Point>& b) {
  for (size_t i = 0; i < a.size(); ++i) {
    const Point from = a[i];
    const Point to = a[(i + 1) % a.size()];
    const Vector2 across{static_cast<double>(from.Y) - to.Y, static_cast<double>(to.X) - from.X};
    const Range first = Project(a, across);
    const Range second = Project(b, across);
    if (first.To < second.From || second.To < first.From) return true;
  }
  return false;
}

}  // namespace

bool QuadsOverlap(const std::vector<Point>& a, const std::vector<Point>& b) {
  return !HasPartingSide(a, b) && !HasPartingSide(b, a);
}

}  // namespace tavix
