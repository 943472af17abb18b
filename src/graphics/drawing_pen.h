#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "graphics/drawing_brush.h"
#include "graphics/drawing_path.h"

namespace tavix {

enum class DashStyle : int32_t { Solid = 0, Dash = 1, Dot = 2, DashDot = 3, DashDotDot = 4, Custom = 5 };

// How a line ends. Anchors are shapes of their own that sit on its end.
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

// A shape for the ends of lines that comes with the pen: drawn around (0, 0), where the line ends, in widths of the
// pen. The line comes from above.
struct CustomLineCap {
  DrawingPath Outline;
  bool IsFilled = false;  // else its outline is drawn with the pen
  float Scale = 1;
  float BaseInset = 0;  // how far from its end the line itself stops, in widths of the pen
};

// Notched ones are triangles that are cut in from behind, open ones two strokes.
enum class ArrowShape : uint8_t { Triangle, Notched, Open };

enum class AnchorSize : uint8_t { Small, Medium, Large };

// How an anchor looks, beside what its LineCap says.
struct AnchorForm {
  ArrowShape Arrow = ArrowShape::Triangle;  // of LineCap::ArrowAnchor
  AnchorSize Width = AnchorSize::Small;     // across the line
  AnchorSize Length = AnchorSize::Small;    // along the line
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
  // Anchors and custom caps sit on their own end. Without them the first cap holds for both ends.
  LineCap StartCap = LineCap::Flat;
  LineCap EndCap = LineCap::Flat;
  LineCap DashCap = LineCap::Flat;
  std::shared_ptr<const CustomLineCap> CustomStartCap;  // for LineCap::Custom
  std::shared_ptr<const CustomLineCap> CustomEndCap;
  AnchorForm StartAnchor;  // for all anchors but custom caps
  AnchorForm EndAnchor;
  float AnchorWidth = 0.75f;  // by which anchors and custom caps are scaled: the width of the line that they end
  // Where a line that consists of several lines begins and ends: pairs of shares of its width, from 0 to 1.
  std::vector<float> CompoundArray;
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
