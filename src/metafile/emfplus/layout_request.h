#pragma once

#include <memory>
#include <string>

#include "base/rectangle.h"
#include "fonts/scaled_font.h"
#include "graphics/drawing_brush.h"
#include "metafile/emfplus/emf_plus_string_format.h"

namespace tavix {

// A text to be broken into lines and put into a rectangle.
struct LayoutRequest {
  std::u16string Text;
  EmfPlusStringFormat Format;
  std::shared_ptr<const ScaledFont> Font;
  bool IsUnderlined = false;
  bool IsJustified = false;  // the spaces of each line take up its free width, whatever the format's alignment
  std::shared_ptr<const DrawingBrush> Brush;  // texts have one color: black unless the brush is solid

  RectangleF Box;
  // Lines are broken where they are wider. The largest float stands for no limit.
  SizeF MaxSize;
};

}  // namespace tavix
