#include "encoders/common/symbology_shape.h"

#include <algorithm>
#include <cmath>

#include "base/saturate.h"
#include "encoders/common/symbology_drawing.h"
#include "encoders/common/unit_converter.h"
#include "symbology/symbologies.h"

namespace tavix {

int SymbologyShape::GetModuleWidth(const GeneratorContext& settings) const {
  const float pixels = settings.PixelsX(settings.X);
  return std::clamp(UnitConverter::IsPixels(settings.Unit) ? Saturate(pixels) : SaturateRound(pixels), 1, 999);
}

void SymbologyShape::MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const {
  const bool has_squares = IsTwoDimensional(settings.SymbologyFlag);
  layout.BarHeight = has_squares ? SaturateRound(settings.SquareHeight(layout.ModuleWidth))
                                 : Saturate(settings.PixelsY(settings.BarHeight));
}

void SymbologyShape::DrawBorder(DrawingGraphics& graphics, const GeneratorContext& settings,
                                const LayoutRecord& layout) const {
  if (layout.BorderWidthX <= 0 || layout.BorderWidthY <= 0) return;

  // At least a pixel wide, and from whole pixels on: opposite lines are equally thick, whatever the fractions.
  const float width_x = std::max(layout.BorderWidthX, 1.0f);
  const float width_y = std::max(layout.BorderWidthY, 1.0f);
  const float image_width = std::nearbyint(layout.ImageWidth);
  const float right = image_width - std::round(width_x);
  const float bottom = std::nearbyint(layout.ImageHeight) - std::round(width_y);

  DrawingPen horizontal(settings.BorderColor, width_y);
  horizontal.SetDashStyle(settings.BorderDashStyle);
  graphics.DrawLine(horizontal, {0, width_y / 2}, {image_width, width_y / 2});
  graphics.DrawLine(horizontal, {0, bottom + width_y / 2}, {image_width, bottom + width_y / 2});

  DrawingPen vertical(settings.BorderColor, width_x);
  vertical.SetDashStyle(settings.BorderDashStyle);
  graphics.DrawLine(vertical, {width_x / 2, width_y}, {width_x / 2, bottom});
  graphics.DrawLine(vertical, {right + width_x / 2, width_y}, {right + width_x / 2, bottom});
}

void SymbologyShape::DrawText(DrawingGraphics& graphics, const GeneratorContext& settings,
                              const LayoutRecord& layout) const {
  DrawWrappedText(graphics, layout.Text, layout.TextFont.get(), settings.TextColor, settings.TextAlignment,
                  layout.TextPosition);
}

}  // namespace tavix
