#include "graphics/drawing_brush.h"

#include <string>

#include "base/exception.h"

namespace tavix {

LinearGradientBrush::LinearGradientBrush(const RectangleF& rectangle, DrawingColor start, DrawingColor end)
    : Rectangle(rectangle), StartColor(start), EndColor(end) {
  if (rectangle.Width == 0 || rectangle.Height == 0) {
    throw ArgumentException("A gradient needs an area: its rectangle is " + std::to_string(rectangle.Width) + " x " +
                            std::to_string(rectangle.Height) + ".");
  }
}

bool PathGradientBrush::IsUsable() const {
  if (Boundary.IsEmpty()) return true;
  const RectangleF bounds = Boundary.GetExactBounds();
  return bounds.Width != 0 && bounds.Height != 0;
}

}  // namespace tavix
