#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "graphics/drawing_brush.h"

namespace tavix {

enum class DashStyle : int32_t { Solid = 0, Dash = 1, Dot = 2, DashDot = 3, DashDotDot = 4, Custom = 5 };

enum class LineCap : int32_t {
  Flat = 0,
  Square = 1,
  Round = 2,
  Triangle = 3,
  NoAnchor = 16,
  SquareAnchor = 17,
  RoundAnchor = 18,
  DiamondAnchor = 19,
  ArrowAnchor = 20,
  AnchorMask = 240,
  Custom = 255,
};

enum class LineJoin : int32_t { Miter = 0, Bevel = 1, Round = 2, MiterClipped = 3 };

// How a line is drawn. Copies share the brush.
class DrawingPen {
 public:
  // Throws ArgumentNullException without a brush.
  DrawingPen(std::shared_ptr<const DrawingBrush> brush, float width);
  // A pen of one color.
  DrawingPen(DrawingColor color, float width);

  std::shared_ptr<const DrawingBrush> Brush;
  float Width;
  LineCap StartCap = LineCap::Flat;  // also the cap of the line's end
  LineCap DashCap = LineCap::Flat;
  LineJoin Join = LineJoin::Miter;
  float MiterLimit = 10;
  float DashOffset = 0;

  // Solid to DashDotDot take that style's pattern, Custom keeps the pattern of the moment.
  // Throws ArgumentException for any other value.
  void SetDashStyle(DashStyle style);
  tavix::DashStyle DashStyle() const { return dash_style_; }

  // Lengths of dash, gap, dash ... in multiples of the pen's width. Makes the style Custom.
  void SetDashPattern(std::vector<float> pattern);
  const std::vector<float>& DashPattern() const { return dash_pattern_; }

 private:
  tavix::DashStyle dash_style_ = tavix::DashStyle::Solid;
  std::vector<float> dash_pattern_;
};

}  // namespace tavix
