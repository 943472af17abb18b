#pragma once

#include <string_view>

#include "base/point.h"
#include "base/size.h"
#include "graphics/drawing_graphics.h"

namespace tavix {

// Where everything of one barcode lies, in image pixels. Points inside the symbol box (bars, data text and add-on)
// count from SymbolOrigin.
struct LayoutRecord {
  float ImageWidth = 0;
  float ImageHeight = 0;
  float BorderWidthX = 0;  // of the vertical lines
  float BorderWidthY = 0;  // of the horizontal lines
  float TopMargin = 0;
  float BottomMargin = 0;
  float LeftMargin = 0;
  float RightMargin = 0;
  float TextMargin = 0;
  float SupplementSpace = 0;

  int ModuleWidth = 0;
  int WideWidth = 0;
  int BarHeight = 0;       // of one row of bars
  int ShortBarHeight = 0;  // of the element '.'
  int BarOffset = 0;       // what ascenders, descenders and trackers lose at an end

  WrappedText TopCaption;
  PointF TopCaptionPosition;
  WrappedText BottomCaption;
  PointF BottomCaptionPosition;

  PointF SymbolOrigin;
  SizeF SymbolSize;
  SizeF BarsSize;  // all rows of bars, without the add-on
  float BarsTop = 0;
  float BarsBottom = 0;
  WrappedText Text;
  PointF TextPosition;
};

// Sizes of an element pattern (see SymbologyRenderer::Encode) and of one element in it. Both throw BarcodeException for
// a character that is no element.
SizeF MeasurePattern(std::string_view pattern, const LayoutRecord& layout);
int ElementWidth(char element, const LayoutRecord& layout);

// The text in lines of at most `max_width`. Throws BarcodeException without a font or when its size is impossible.
WrappedText WrapText(std::u16string_view text, const ScaledFont* font, float max_width);

}  // namespace tavix
