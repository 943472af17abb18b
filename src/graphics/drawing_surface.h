#pragma once

#include <span>

#include "base/point.h"
#include "base/rectangle.h"
#include "canvas/bitmap.h"
#include "canvas/canvas.h"
#include "graphics/drawing_color.h"

namespace tavix {

class DrawingImage;

// Draws images and rectangles into a bitmap, at once and without soft edges. The bitmap stays the caller's and must
// outlive the surface. One thread uses a surface at a time; surfaces on different bitmaps are independent.
//
// A pixel belongs to a rectangle when its centre does, as canvas/pixel_grid.h defines it. So rectangles of equal width
// at places with the same fraction are equally wide, and neighbours neither overlap nor gap.
class DrawingSurface {
 public:
  explicit DrawingSurface(canvas::Bitmap& bitmap);
  // Draws into the image's bitmap. See ApplyResolutionScale for images that are not at 96 dpi.
  explicit DrawingSurface(DrawingImage& image);
  DrawingSurface(const DrawingSurface&) = delete;
  DrawingSurface& operator=(const DrawingSurface&) = delete;

  // Nothing is drawn when a side is zero or negative.
  void FillRectangle(DrawingColor color, const RectangleF& rectangle);

  // Every pixel drawn is a copy of the source's nearest pixel.
  void DrawImageAt(const DrawingImage& image, float x, float y);
  void DrawImageRect(const DrawingImage& image, const RectangleF& destination);
  void DrawImageRectRect(const DrawingImage& image, const RectangleF& destination, const RectangleF& source);
  // Three points are where the image's upper left, upper right and lower left corners go: the image is turned and
  // sheared with them, quarter turns move its pixels exactly. Four points stand for their bounding box.
  // Throws ArgumentException for any other number.
  void DrawImage(const DrawingImage& image, std::span<const Point> points);

  // From here on one unit is 1/96 inch of the image, if the image has changed its resolution since the last call.
  // What DrawingGraphics adds does this by itself: who draws in pixels leaves the image at 96 dpi until everything is
  // drawn.
  void ApplyResolutionScale();

 protected:
  canvas::Canvas& Canvas() { return canvas_; }

 private:
  canvas::Canvas canvas_;
  DrawingImage* image_ = nullptr;
  float applied_dpi_x_ = 96;
  float applied_dpi_y_ = 96;
};

}  // namespace tavix
