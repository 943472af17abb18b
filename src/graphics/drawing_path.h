#pragma once

#include "canvas/path.h"

namespace tavix {

// A path as clips and regions take it: new ones fill by the even-odd rule.
class DrawingPath : public canvas::Path {
 public:
  DrawingPath() { SetFillType(canvas::FillType::EvenOdd); }

  void AddRectangle(const RectangleF& rectangle) {
    AddRect(rectangle.X, rectangle.Y, rectangle.Right(), rectangle.Bottom());
  }
};

}  // namespace tavix
