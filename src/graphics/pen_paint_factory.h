#pragma once

#include "canvas/paint.h"
#include "graphics/drawing_pen.h"

namespace tavix {

struct PenPaintFactory {
  // The paint that strokes shapes with a pen, with soft edges. `scale` is that of the drawing; where it makes the pen
  // thinner than one pixel, the stroke is a line of one pixel.
  // Throws ArgumentException for a cap that is none.
  static canvas::Paint CreateStrokePaint(const DrawingPen& pen, float scale);
};

}  // namespace tavix
