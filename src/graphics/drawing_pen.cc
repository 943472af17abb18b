/*
 * Sets up a pen and keeps its dash style and dash pattern in step. A named style brings its
 * pattern along, and a pattern of its own turns the style into Custom.
 */
#include "graphics/drawing_pen.h"

#include <string>
#include <utility>

#include "base/exception.h"

namespace tavix {

DrawingPen::DrawingPen(std::shared_ptr<const DrawingBrush> brush, float width) : Brush(std::move(brush)), Width(width) {
  // Tests the member, because the parameter has been moved from.
  if (!Brush) throw ArgumentNullException("A pen needs a brush.");
}

DrawingPen::DrawingPen(DrawingColor color, float width) : DrawingPen(std::make_shared<SolidBrush>(color), width) {}

void DrawingPen::SetDashStyle(tavix::DashStyle style) {
  switch (style) {
    case tavix::DashStyle::Solid:
      dash_pattern_ = {};
      break;
    case tavix::DashStyle::Dash:
      dash_pattern_ = {3, 1};
      break;
    case tavix::DashStyle::Dot:
      dash_pattern_ = {1, 1};
      break;
    case tavix::DashStyle::DashDot:
      dash_pattern_ = {3, 1, 1, 1};
      break;
    case tavix::DashStyle::DashDotDot:
      dash_pattern_ = {3, 1, 1, 1, 1, 1};
      break;
    case tavix::DashStyle::Custom:
      break;
    default:
      throw ArgumentException("Unknown dash style " + std::to_string(static_cast<int32_t>(style)) + ".");
  }
  // Set only after the switch, so an unknown style throws before anything in the pen has changed.
  dash_style_ = style;
}

void DrawingPen::SetDashPattern(std::vector<float> pattern) {
  dash_pattern_ = std::move(pattern);
  dash_style_ = tavix::DashStyle::Custom;
}

}  // namespace tavix
