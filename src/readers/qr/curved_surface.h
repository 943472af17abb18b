#pragma once

#include "imaging/vector2.h"
#include "readers/qr/finder_triple_locator.h"

namespace tavix {

// A symbol on a bottle, or on paper that does not lie flat. How size and direction of the modules change from one
// finder pattern to the next tells how its edges are curved and where the corner without a pattern lies.
class CurvedSurface {
 public:
  CurvedSurface(const FinderTriple& triple, int side)
      : length_(side - 7), top_left_(triple.TopLeft), top_right_(triple.TopRight), bottom_left_(triple.BottomLeft) {}

  // In modules from the top left corner of the symbol.
  Vector2 At(double x, double y) const {
    const double right = (x - kCenter) / length_;
    const double below = (y - kCenter) / length_;
    const Vector2 upper_edge = Curve(top_left_.Center, top_left_.Across, top_right_.Center, top_right_.Across, right);
    const Vector2 left_edge = Curve(top_left_.Center, top_left_.Down, bottom_left_.Center, bottom_left_.Down, below);
    // How much the rows change from the upper edge to the lower one, and the columns from left to right. On a smooth
    // surface both are about the same.
    const Vector2 rows = length_ * (bottom_left_.Across - top_left_.Across);
    const Vector2 columns = length_ * (top_right_.Down - top_left_.Down);
    const double share = (1 + right - below) / 2;
    return upper_edge + left_edge - top_left_.Center + right * below * (share * columns + (1 - share) * rows);
  }

 private:
  static constexpr double kCenter = 3.5;

  // The cubic curve between two places with these directions there, in steps of a module.
  Vector2 Curve(Vector2 from, Vector2 first, Vector2 to, Vector2 last, double t) const {
    const double back = 1 - t;
    return back * back * (1 + 2 * t) * from + t * t * (3 - 2 * t) * to + t * back * length_ * (back * first - t * last);
  }

  double length_;  // between the centers of the finder patterns, in modules
  FinderPattern top_left_;
  FinderPattern top_right_;
  FinderPattern bottom_left_;
};

}  // namespace tavix
