#include "scanner/quad_overlap.h"

#include <algorithm>

#include "imaging/vector2.h"

namespace tavix {
namespace {

// Whether a line at right angles to this direction runs between the two.
bool AreParted(const std::vector<Point>& a, const std::vector<Point>& b, Vector2 direction) {
  auto less = [&](Point p, Point q) {
    return Dot({1.0 * p.X, 1.0 * p.Y}, direction) < Dot({1.0 * q.X, 1.0 * q.Y}, direction);
  };
  const auto [a_first, a_last] = std::minmax_element(a.begin(), a.end(), less);
  const auto [b_first, b_last] = std::minmax_element(b.begin(), b.end(), less);
  return less(*a_last, *b_first) || less(*b_last, *a_first);
}

}  // namespace

// Figures without dents are apart when a line fits between them, and if one does, then also one along an edge. Flat
// ones may lie on one line: there it takes a line across.
bool QuadsOverlap(const std::vector<Point>& a, const std::vector<Point>& b) {
  for (const std::vector<Point>* corners : {&a, &b}) {
    for (size_t i = 0; i < 4; ++i) {
      const Point from = (*corners)[i];
      const Point to = (*corners)[(i + 1) % 4];
      const Vector2 edge = {1.0 * to.X - from.X, 1.0 * to.Y - from.Y};
      if (AreParted(a, b, edge) || AreParted(a, b, {-edge.Y, edge.X})) return false;
    }
  }
  return true;
}

}  // namespace tavix
