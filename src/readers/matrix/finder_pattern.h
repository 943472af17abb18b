#pragma once

#include <optional>
#include <span>

#include "imaging/vector2.h"

namespace tavix {

// A square target by which a symbol is found, of rings around a core: QR Codes have it in their corners, Aztec symbols
// in the middle.
struct FinderPattern {
  Vector2 Center;
  // The way from one module to the next along its sides, Down clockwise from Across. Which side is the symbol's upper
  // one, the pattern does not tell.
  Vector2 Across;
  Vector2 Down;

  // In modules from the center.
  Vector2 At(double x, double y) const { return Center + x * Across + y * Down; }
  double ModuleSize() const { return (Length(Across) + Length(Down)) / 2; }
};

// The pattern as it looks after `quarters` quarter turns: Across runs where Down, -Across or -Down ran.
inline FinderPattern Turn(const FinderPattern& finder, int quarters) {
  const Vector2 ways[] = {finder.Across, finder.Down, -finder.Across, -finder.Down};
  return {finder.Center, ways[quarters % 4], ways[(quarters + 1) % 4]};
}

// The pattern in a picture that is larger by `factor`.
inline FinderPattern Scale(const FinderPattern& finder, double factor) {
  return {factor * finder.Center, factor * finder.Across, factor * finder.Down};
}

// The pattern around a center with this outline: points all around, relative to the center, on the parallelogram whose
// sides are one module away from it. Nothing when they lie on none.
std::optional<FinderPattern> FitFinderPattern(Vector2 center, std::span<const Vector2> outline);

}  // namespace tavix
