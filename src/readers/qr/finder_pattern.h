#pragma once

#include "imaging/vector2.h"

namespace tavix {

// The target in a corner of a symbol: a dark core of 3 x 3 modules, a light and a dark ring, and light around it.
struct FinderPattern {
  Vector2 Center;
  // The way from one module to the next along its sides, Down clockwise from Across. Which side is the symbol's upper
  // one, the pattern does not tell.
  Vector2 Across;
  Vector2 Down;

  // (0, 0) is the center, the sides lie 3.5 modules from it.
  Vector2 At(double x, double y) const { return Center + x * Across + y * Down; }
  double ModuleSize() const { return (Length(Across) + Length(Down)) / 2; }
};

// The pattern as it looks after `quarters` quarter turns: Across runs where Down, -Across or -Down ran.
inline FinderPattern Turn(const FinderPattern& finder, int quarters) {
  const Vector2 ways[] = {finder.Across, finder.Down, -finder.Across, -finder.Down};
  return {finder.Center, ways[quarters % 4], ways[(quarters + 1) % 4]};
}

}  // namespace tavix
