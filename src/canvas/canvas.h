#pragma once

#include <cstdint>
#include <span>

#include "base/point.h"
#include "base/rectangle.h"
#include "canvas/bitmap.h"
#include "canvas/drawing_matrix.h"
#include "canvas/paint.h"
#include "canvas/path.h"
#include "canvas/region.h"

namespace tavix::canvas {

// What one of several rectangles beside one another covers of a row.
struct Column {
  float X = 0;
  float Width = 0;
};

// Draws into a bitmap, which must outlive the canvas, through a matrix and inside a clip. Colors are straight
// 0xAARRGGBB and are blended over what is there. Which pixels a shape with hard edges covers, pixel_grid.h says.
class Canvas {
 public:
  explicit Canvas(Bitmap& bitmap);

  const DrawingMatrix& GetMatrix() const { return matrix_; }
  // Under a matrix that is not finite or has no area, nothing is drawn.
  void SetMatrix(const DrawingMatrix& matrix);

  // The clip holds whole pixels, at first all of them. A path goes through the matrix, a region does not.
  void ClipPath(const Path& path, CombineMode mode);
  void ClipRegion(const Region& region, CombineMode mode);
  const Region& GetClip() const { return clip_; }

  // Overwrites all pixels of the clip, whatever the matrix.
  void Clear(uint32_t color);

  // Hard edges. Sides that are zero or negative draw nothing.
  void FillRect(const RectangleF& rectangle, uint32_t color);
  // Rectangles beside one another in the same rows, filled in one pass over these rows. They may not overlap.
  void FillColumns(std::span<const Column> columns, float y, float height, uint32_t color);

  void DrawPath(const Path& path, const Paint& paint);
  // Always a stroke, whatever the paint's style.
  void DrawLine(PointF from, PointF to, const Paint& paint);

  // Draws the part `source` of an image onto the parallelogram with these corners, with the nearest pixel of the image
  // for each pixel. Parts of `source` outside the image draw nothing.
  void DrawImage(const Bitmap& image, const RectangleF& source, PointF upper_left, PointF upper_right,
                 PointF lower_left);

 private:
  Bitmap& bitmap_;
  DrawingMatrix matrix_;
  bool is_drawable_ = true;
  Region clip_;
};

}  // namespace tavix::canvas
