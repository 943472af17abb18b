#pragma once

#include "graphics/drawing_color.h"

namespace tavix {

// What fills a shape. The kinds of brush derive from this class.
class DrawingBrush {
 public:
  virtual ~DrawingBrush() = default;

 protected:
  DrawingBrush() = default;
  DrawingBrush(const DrawingBrush&) = default;
  DrawingBrush& operator=(const DrawingBrush&) = default;
};

// One color everywhere: the brush of bars and texts.
class SolidBrush : public DrawingBrush {
 public:
  explicit SolidBrush(DrawingColor color = DrawingColor::Empty) : Color(color) {}

  DrawingColor Color;
};

}  // namespace tavix
