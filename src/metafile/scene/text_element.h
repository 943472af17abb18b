#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "fonts/scaled_font.h"
#include "metafile/scene/drawing_element.h"

namespace tavix {

// A text on a straight baseline, its letters side by side. Visitors get the lines under and through the text, those of
// the font's style too, as path elements behind it.
class TextElement : public DrawingElement {
 public:
  // The font's size is in the element's own units.
  TextElement(std::shared_ptr<const ScaledFont> font, DrawingColor color, PointF origin, std::u16string text)
      : Font(std::move(font)), Color(color), Origin(origin), Text(std::move(text)) {}

  void Accept(ElementVisitor& visitor) const override;

  // How far the lines under and through the text reach.
  float GetWidth() const;

  std::shared_ptr<const ScaledFont> Font;
  DrawingColor Color;                               // Empty: not filled
  DrawingColor OutlineColor = DrawingColor::Empty;  // Empty: no outline
  float OutlineWidth = 1;
  PointF Origin;  // where the baseline begins
  std::u16string Text;

  int32_t UnderlineMode = 0;          // 1, 3 and 99: one line; 2 and 4: two; all others: that of the style, if any
  bool HasDoubleStrikeout = false;    // two lines through the text
  bool HasLinesOfLargerFont = false;  // as thick and as far from the baseline as with a font 1.25 times as large
  float LineWidth = 0;                // 0: that of the text

  DrawingMatrix Transform;
};

}  // namespace tavix
