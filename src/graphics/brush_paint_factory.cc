#include "graphics/brush_paint_factory.h"

#include "base/exception.h"

namespace tavix {

canvas::Paint BrushPaintFactory::Create(const DrawingBrush& brush) {
  const auto* solid = dynamic_cast<const SolidBrush*>(&brush);
  if (!solid) throw NotSupportedException("Only solid brushes can be painted with.");
  canvas::Paint paint;
  paint.Color = solid->Color.Argb;
  paint.IsAntiAliased = true;
  return paint;
}

}  // namespace tavix
