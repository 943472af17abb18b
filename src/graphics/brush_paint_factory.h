#pragma once

#include "canvas/paint.h"
#include "graphics/drawing_brush.h"

namespace tavix {

struct BrushPaintFactory {
  // The paint that fills shapes with a brush, with soft edges.
  // Throws NotSupportedException for a kind of brush that has no paint.
  static canvas::Paint Create(const DrawingBrush& brush);
};

}  // namespace tavix
