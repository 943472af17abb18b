#pragma once

#include <limits>

#include "metafile/common/metafile_device_context.h"

namespace tavix {

// Measures a picture that does not say how large it is: draws nothing and notes how far everything reaches.
class BoundsDeviceContext : public MetafileDeviceContext {
 public:
  using MetafileDeviceContext::MetafileDeviceContext;

  // In the picture's coordinates. Infinitely small when nothing was drawn.
  RectangleF GetBounds() const { return RectangleF::FromEdges(min_.X, min_.Y, max_.X, max_.Y); }

  void LineTo(PointF end) override;
  void Polyline(std::span<const PointF> points) override { Extend(points); }
  void PolyPolyline(std::span<const std::vector<PointF>> lists) override;
  void PolyBezier(std::span<const PointF> points) override { Extend(points); }
  void Arc(const RectangleF& bounds, PointF start, PointF end) override;
  void Polygon(std::span<const PointF> points) override { Extend(points); }
  void PolyPolygon(std::span<const std::vector<PointF>> lists) override { PolyPolyline(lists); }
  void Rectangle(const RectangleF& rectangle) override { Extend(rectangle); }
  void RoundRect(const RectangleF& rectangle, const SizeF&) override { Extend(rectangle); }
  void Ellipse(const RectangleF& bounds) override { Extend(bounds); }
  void Chord(const RectangleF& bounds, PointF start, PointF end) override { Arc(bounds, start, end); }
  void Pie(const RectangleF& bounds, PointF start, PointF end) override { Arc(bounds, start, end); }
  void FillRectangle(const RectangleF& rectangle) override { Extend(rectangle); }
  void FillRectangle(const RectangleF& rectangle, DrawingColor) override { Extend(rectangle); }
  void FillRegion(const GdiRegion& region, std::shared_ptr<const DrawingBrush>,
                  std::shared_ptr<const DrawingPen>) override {
    Extend(region.Bounds);
  }
  void SetPixel(PointF point, DrawingColor) override { Extend({&point, 1}); }
  void TextOut(TextRun run) override;
  bool NeedsImages() const override { return false; }
  void DrawImage(const RectangleF&, const RectangleF& destination, const Image&) override { Extend(destination); }
  void CombineImage(const RectangleF&, const RectangleF& destination, const Image&, RasterOperation) override {
    Extend(destination);
  }

 private:
  // By logical coordinates, and half the width of the pen.
  void Extend(std::span<const PointF> points);
  void Extend(const RectangleF& rectangle);
  void ExtendTo(PointF point, float margin);

  PointF min_{std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
  PointF max_{std::numeric_limits<float>::lowest(), std::numeric_limits<float>::lowest()};
};

}  // namespace tavix
