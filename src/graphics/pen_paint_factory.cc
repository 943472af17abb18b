#include "graphics/pen_paint_factory.h"

#include <algorithm>
#include <string>

#include "base/exception.h"
#include "graphics/brush_paint_factory.h"

namespace tavix {

namespace {

using Cap = canvas::Paint::Cap;
using Join = canvas::Paint::Join;

// The shapes of anchors are drawn by themselves.
Cap ToCap(LineCap cap) {
  switch (cap) {
    case LineCap::Square:
      return Cap::Square;
    case LineCap::Round:
    case LineCap::Triangle:
      return Cap::Round;
    case LineCap::Flat:
    case LineCap::NoAnchor:
    case LineCap::SquareAnchor:
    case LineCap::RoundAnchor:
    case LineCap::DiamondAnchor:
    case LineCap::ArrowAnchor:
    case LineCap::AnchorMask:
    case LineCap::Custom:
      return Cap::Butt;
  }
  throw ArgumentException("Unknown line cap " + std::to_string(static_cast<int32_t>(cap)) + ".");
}

Join ToJoin(LineJoin join) {
  if (join == LineJoin::Miter) return Join::Miter;
  return join == LineJoin::Bevel ? Join::Bevel : Join::Round;
}

}  // namespace

canvas::Paint PenPaintFactory::CreateStrokePaint(const DrawingPen& pen, float scale) {
  canvas::Paint paint = BrushPaintFactory::Create(*pen.Brush);
  const float width = pen.Width * scale;
  paint.Style = canvas::Paint::Style::Stroke;
  paint.StrokeWidth = width < 1 ? 0 : width;
  paint.StrokeJoin = ToJoin(pen.Join);
  paint.MiterLimit = pen.MiterLimit;
  paint.StrokeCap = ToCap(pen.StartCap);
  if (pen.DashPattern().size() < 2) return paint;

  // Caps stick out half a pen's width at both ends of a dash: the dash itself is shorter by that.
  paint.StrokeCap = pen.DashCap == LineCap::Round ? Cap::Round : Cap::Butt;
  const float cap_length = paint.StrokeCap == Cap::Butt ? 0 : 1;
  const float unit = std::max(pen.Width, 1.0f);
  paint.Dashes = pen.DashPattern();
  for (size_t i = 0; i < paint.Dashes.size(); ++i) {
    float& length = paint.Dashes[i];
    if (i % 2 == 0) {
      length -= cap_length;
      if (length <= 0) length = 0.01f;
    } else {
      length += cap_length;
    }
    length *= unit;
  }
  paint.DashPhase = pen.DashOffset * unit;
  return paint;
}

}  // namespace tavix
