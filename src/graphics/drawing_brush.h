#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"
#include "canvas/bitmap.h"
#include "canvas/drawing_matrix.h"
#include "graphics/drawing_color.h"
#include "graphics/drawing_path.h"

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

// A small pattern of two colors: lines, dots, bricks.
class HatchBrush : public DrawingBrush {
 public:
  HatchBrush(int32_t style, DrawingColor foreground, DrawingColor background)
      : Style(style), Foreground(foreground), Background(background) {}

  int32_t Style;  // 0 to 52, as metafiles number them
  DrawingColor Foreground;
  DrawingColor Background;
  DrawingMatrix Transform;  // before it the pattern is 8 units wide and high
};

// How a brush goes on beyond its own area.
enum class WrapMode : int32_t { Tile = 0, FlipX = 1, FlipY = 2, FlipXY = 3, Clamp = 4 };

// An image or a part of it, one unit a pixel, its upper left corner at (0, 0) before the transform.
class TextureBrush : public DrawingBrush {
 public:
  explicit TextureBrush(std::shared_ptr<const canvas::Bitmap> image, WrapMode wrap_mode = WrapMode::Tile)
      : Image(std::move(image)), WrapMode(wrap_mode) {}

  std::shared_ptr<const canvas::Bitmap> Image;
  // In pixels, transparent where it lies outside the image; all zeros stand for the whole image.
  Rectangle Part;
  tavix::WrapMode WrapMode;
  DrawingMatrix Transform;
};

struct GradientColorStop {
  DrawingColor Color;
  float Position = 0;  // from 0 to 1
};

// Colors that run from the left edge of a rectangle to its right edge.
class LinearGradientBrush : public DrawingBrush {
 public:
  // Throws ArgumentException when a side is 0.
  LinearGradientBrush(const RectangleF& rectangle, DrawingColor start, DrawingColor end);

  RectangleF Rectangle;
  DrawingColor StartColor;
  DrawingColor EndColor;
  // How much of the end color there is at each position; opaque. Without positions the colors run evenly.
  std::vector<float> BlendFactors;
  std::vector<float> BlendPositions;
  // Used instead of all of these if there are any.
  std::vector<GradientColorStop> InterpolationColors;
  tavix::WrapMode WrapMode = WrapMode::Tile;
  DrawingMatrix Transform;
};

// Colors that run from a point inside an outline to the outline.
class PathGradientBrush : public DrawingBrush {
 public:
  DrawingPath Boundary;
  PointF Center;
  DrawingColor CenterColor = DrawingColor::White;
  // One for the whole outline, or one for each of its points; the last one holds for all that are left.
  std::vector<DrawingColor> SurroundColors;
  // Used instead of all of these if there are any: position 0 is the outline, 1 the center.
  std::vector<GradientColorStop> InterpolationColors;
  tavix::WrapMode WrapMode = WrapMode::Tile;
  DrawingMatrix Transform;

  // False when the outline is a mere line: nothing can be painted then.
  bool IsUsable() const;
};

}  // namespace tavix
