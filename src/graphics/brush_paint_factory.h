#pragma once

#include "canvas/paint.h"
#include "graphics/drawing_brush.h"

namespace tavix {

struct BrushPaintFactory {
  // The paint that fills shapes with a brush, with soft edges. Patterns of images cost time to make: keep the paint as
  // long as the brush is used.
  // Throws ArgumentException for a gradient between two colors at the same place, Exception for a part of an image that
  // has no area or is too large.
  static canvas::Paint Create(const DrawingBrush& brush);
};

}  // namespace tavix
