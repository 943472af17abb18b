#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "base/size.h"
#include "canvas/bitmap.h"
#include "encoders/common/symbology_layout.h"

namespace tavix {

// Throws BarcodeException for an image without pixels or with too many.
void RequireDrawable(double width, double height);
// A transparent image; the sides are rounded to whole pixels. Throws as above.
canvas::Bitmap CreateImage(float width, float height);

// Size and pixels of an image turned clockwise. Less than a degree leaves it as it is. The corners around a slanted
// image are transparent.
Size RotatedSize(Size size, float angle_degrees);
// Whether what was drawn from left to right then runs more up or down.
bool LiesOnItsSide(float angle_degrees);
canvas::Bitmap RotateImage(canvas::Bitmap image, float angle_degrees);

// Draws the lines below one another, each aligned within the widest.
void DrawWrappedText(DrawingGraphics& graphics, const WrappedText& text, const ScaledFont* font, DrawingColor color,
                     StringAlignment alignment, PointF position);

// Turns a part of the picture back into background, also where that is transparent.
void EraseRectangle(DrawingGraphics& graphics, const RectangleF& rectangle, DrawingColor back_color);

// Calls draw(bars, y, height) once for each row of the pattern and each kind of bar in it. The first row begins at y =
// 0.
using DrawBars = std::function<void(std::span<const BarSpan> bars, float y, float height)>;
void ForEachBarRow(std::string_view pattern, const LayoutRecord& layout, const DrawBars& draw);

// The whole picture, upright.
canvas::Bitmap DrawBarcode(const GeneratorContext& settings, const EncodedSymbol& symbol, const LayoutRecord& layout,
                           const SymbologyShape& shape);

}  // namespace tavix
