#pragma once

#include <cstdint>
#include <vector>

#include "base/point.h"

namespace tavix {

// What a glyph draws, in font units, y growing upwards from the baseline. Every contour ends where it began.
struct GlyphOutline {
  enum class Verb : uint8_t { Move, Line, Quadratic, Cubic };  // takes 1, 1, 2 or 3 points

  std::vector<Verb> Verbs;
  std::vector<PointF> Points;

  // The box of the ink itself, without control points; all 0 for a glyph that draws nothing.
  float Left = 0;
  float Bottom = 0;
  float Right = 0;
  float Top = 0;

  bool IsEmpty() const { return Verbs.empty(); }
};

}  // namespace tavix
