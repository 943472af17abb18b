/*
 * Turns the ways of placing an image into one canvas call that takes a source rectangle and three
 * corners. The rectangle variants end in DrawImageRectRect, and so do four points by way of their
 * bounding box; three points go straight to the canvas. The canvas also holds the matrix, which
 * ApplyResolutionScale changes.
 */
#include "graphics/drawing_surface.h"

#include <string>

#include "base/exception.h"
#include "canvas/geometry_helpers.h"
#include "graphics/drawing_image.h"

namespace tavix {

namespace {

PointF ToFloat(Point point) { return {static_cast<float>(point.X), static_cast<float>(point.Y)}; }

RectangleF WholeOf(const DrawingImage& image) {
  return {0, 0, static_cast<float>(image.GetSize().Width), static_cast<float>(image.GetSize().Height)};
}

}  // namespace

DrawingSurface::DrawingSurface(canvas::Bitmap& bitmap) : canvas_(bitmap) {}

DrawingSurface::DrawingSurface(DrawingImage& image) : canvas_(image.GetBitmap()), image_(&image) {}

void DrawingSurface::FillRectangle(DrawingColor color, const RectangleF& rectangle) {
  canvas_.FillRect(rectangle, color.Argb);
}

void DrawingSurface::DrawImageAt(const DrawingImage& image, float x, float y) {
  const RectangleF whole = WholeOf(image);
  DrawImageRectRect(image, {x, y, whole.Width, whole.Height}, whole);
}

void DrawingSurface::DrawImageRect(const DrawingImage& image, const RectangleF& destination) {
  DrawImageRectRect(image, destination, WholeOf(image));
}

void DrawingSurface::DrawImageRectRect(const DrawingImage& image, const RectangleF& destination,
                                       const RectangleF& source) {
  // Written as a negation so that a NaN side, for which each comparison is false, returns as well.
  if (!(destination.Width > 0 && destination.Height > 0)) return;
  canvas_.DrawImage(image.GetBitmap(), source, {destination.X, destination.Y}, {destination.Right(), destination.Y},
                    {destination.X, destination.Bottom()});
}

void DrawingSurface::DrawImage(const DrawingImage& image, std::span<const Point> points) {
  if (points.size() == 3) {
    canvas_.DrawImage(image.GetBitmap(), WholeOf(image), ToFloat(points[0]), ToFloat(points[1]), ToFloat(points[2]));
  } else if (points.size() == 4) {
    // The order of the four points is lost in the box, so they can neither turn nor mirror the
    // image.
    const PointF corners[] = {ToFloat(points[0]), ToFloat(points[1]), ToFloat(points[2]), ToFloat(points[3])};
    DrawImageRect(image, GeometryHelpers::GetBounds(corners));
  } else {
    throw ArgumentException("An image is drawn onto 3 or 4 points, not onto " + std::to_string(points.size()) + ".");
  }
}

void DrawingSurface::ApplyResolutionScale() {
  // A surface made from a bare bitmap knows no resolution.
  if (!image_) return;
  const float dpi_x = image_->GetHorizontalResolution();
  const float dpi_y = image_->GetVerticalResolution();
  // The applied values start at 96, so an image at 96 dpi leaves the matrix alone. A repeated call
  // at the same resolution returns here too; otherwise the scale would be multiplied in again.
  if (dpi_x == applied_dpi_x_ && dpi_y == applied_dpi_y_) return;
  applied_dpi_x_ = dpi_x;
  applied_dpi_y_ = dpi_y;
  DrawingMatrix matrix = canvas_.GetMatrix();
  // An image of 192 by 288 dpi is scaled by 2 and 3.
  matrix.Scale(dpi_x / 96, dpi_y / 96);
  canvas_.SetMatrix(matrix);
}

}  // namespace tavix
