#pragma once

#include <algorithm>

namespace tavix {

// How often dark and light take turns along a line of this length in pixels, up to `most`. `gray_at(along)` tells the
// gray at a share of the line.
template <typename GrayAt>
int CountTurns(double length, float least_swing, int most, GrayAt gray_at) {
  const int count = std::clamp(static_cast<int>(length), 20, 160);
  int turns = 0;
  float direction = 1;
  float extreme = gray_at(0.5 / count);
  for (int i = 1; i < count && turns < most; ++i) {
    const float gray = gray_at((i + 0.5) / count);
    if (direction * (gray - extreme) > 0) {
      extreme = gray;
    } else if (direction * (extreme - gray) > least_swing) {
      ++turns;
      direction = -direction;
      extreme = gray;
    }
  }
  return turns;
}

// Whether dark and light may take turns along a side of a small symbol: near the ends of the solid lines that lead to
// it, at any slant. `beside(depth)` tells the grays along the solid line opposite to it, moved by a share of the
// others.
template <typename Beside>
bool MayHaveTimedSide(double length, double other_length, float contrast, Beside beside) {
  constexpr int kLeastTurns = 5;
  constexpr double kReach = 0.25;
  for (double depth = 1 - kReach; depth < 1 + kReach; depth += 1 / other_length) {
    if (CountTurns(length, 0.15f * contrast, kLeastTurns, beside(depth)) == kLeastTurns) return true;
  }
  return false;
}

}  // namespace tavix
