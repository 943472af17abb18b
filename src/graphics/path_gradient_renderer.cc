#include "graphics/path_gradient_renderer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "base/saturate.h"
#include "canvas/canvas.h"
#include "canvas/geometry_helpers.h"

namespace tavix {

namespace {

constexpr int kSide = 100;

// Straight channels from 0 to 255, in the order of a DrawingColor.
struct Channels {
  double A = 0, R = 0, G = 0, B = 0;

  Channels() = default;
  explicit Channels(DrawingColor color) : A(color.A()), R(color.R()), G(color.G()), B(color.B()) {}

  void Add(const Channels& other, double share) {
    A += other.A * share;
    R += other.R * share;
    G += other.G * share;
    B += other.B * share;
  }

  uint32_t ToArgb() const {
    auto byte = [](double channel) { return Saturate<uint32_t>(std::clamp(channel, 0.0, 255.0)); };
    return byte(A) << 24 | byte(R) << 16 | byte(G) << 8 | byte(B);
  }
};

// The color between the stops around a position.
uint32_t ColorAt(const std::vector<GradientColorStop>& stops, double position) {
  const auto next = std::ranges::find_if(stops, [&](const auto& stop) { return stop.Position > position; });
  if (next == stops.begin()) return next->Color.Argb;
  const GradientColorStop& last = *(next - 1);
  if (next == stops.end()) return last.Color.Argb;
  const double share = (position - last.Position) / (next->Position - last.Position);
  Channels color;
  color.Add(Channels(last.Color), 1 - share);
  color.Add(Channels(next->Color), share);
  return color.ToArgb();
}

// The part of the area that is seen from the center between two points of the outline.
class Triangle {
 public:
  Triangle(PointF center, PointF start, PointF end)
      : area_((double{start.X} - center.X) * (double{end.Y} - center.Y) -
              (double{end.X} - center.X) * (double{start.Y} - center.Y)),
        corners_{OppositeOf(start, end), OppositeOf(end, center), OppositeOf(center, start)} {
    const PointF points[] = {center, start, end};
    bounds_ = GeometryHelpers::GetBounds(points);
  }

  // Calls visit(x, y, shares) for its pixels. The shares say how near a pixel is to each corner; their sum is 1. Pixels
  // less than one pixel outside count too: whoever paints with the picture cuts it to the exact outline.
  template <class Visit>
  void ForEachPixel(Visit visit) const {
    if (area_ == 0 || !std::isfinite(area_)) return;
    auto clamp = [](double edge) { return std::clamp(Saturate(edge), 0, kSide); };
    const int end_row = clamp(std::ceil(bounds_.Bottom() + 1));
    for (int y = clamp(std::floor(bounds_.Y - 1)); y < end_row; ++y) {
      // Without these bounds the corners of thin triangles would reach out far.
      double first = std::max(0.0, bounds_.X - 1.0);
      double last = std::min(kSide - 1.0, bounds_.Right() + 1.0);
      for (const Share& share : corners_) {
        const double at_left = share.At(0, y) + share.PerPixel;
        const double edge = -at_left / share.PerColumn;
        if (share.PerColumn > 0) first = std::max(first, edge);
        if (share.PerColumn < 0) last = std::min(last, edge);
        if (share.PerColumn == 0 && at_left < 0) last = -1;
      }
      for (int x = clamp(std::ceil(first)); x <= last; ++x) {
        visit(x, y, std::array{corners_[0].At(x, y), corners_[1].At(x, y), corners_[2].At(x, y)});
      }
    }
  }

 private:
  // How near a pixel is to a corner: 1 there, 0 on the opposite side.
  struct Share {
    double PerColumn, PerRow, Constant;
    double PerPixel;  // how much it changes on one pixel at most

    double At(int x, int y) const { return (x + 0.5) * PerColumn + (y + 0.5) * PerRow + Constant; }
  };

  Share OppositeOf(PointF from, PointF to) const {
    const double x = (double{from.Y} - to.Y) / area_;
    const double y = (double{to.X} - from.X) / area_;
    return {x, y, -(x * from.X + y * from.Y), std::hypot(x, y)};
  }

  double area_;  // doubled, with a sign
  std::array<Share, 3> corners_;
  RectangleF bounds_;
};

// Each pixel has the color of the place where it lies on the way from the outline to the center.
void FillByDistance(canvas::Bitmap& picture, const DrawingPath& outline, PointF center,
                    const std::vector<GradientColorStop>& stops) {
  // Where the way crosses the outline several times, the last crossing counts: the highest share.
  std::array<std::array<double, kSide>, kSide> shares{};
  for (const DrawingPath::Polygon& polygon : outline.ToPolygons()) {
    PointF previous = polygon.Points.back();
    for (PointF point : polygon.Points) {
      // Outlines often end a hair beside their start. Such a piece points anywhere.
      constexpr float kShortestPiece = 0.01f;
      if (std::hypot(point.X - previous.X, point.Y - previous.Y) < kShortestPiece) continue;
      Triangle(center, previous, point).ForEachPixel([&](int x, int y, const std::array<double, 3>& corners) {
        shares[y][x] = std::max(shares[y][x], corners[0]);
      });
      previous = point;
    }
  }
  for (int y = 0; y < kSide; ++y) {
    for (int x = 0; x < kSide; ++x) picture.SetColor(x, y, ColorAt(stops, shares[y][x]));
  }
}

// The points of the outline have colors of their own.
void FillByCorners(canvas::Bitmap& picture, const DrawingPath& outline, PointF center, DrawingColor center_color,
                   const std::vector<DrawingColor>& colors) {
  const std::vector<PointF>& points = outline.Points();
  const size_t last = colors.size() - 1;
  for (size_t i = 0; i < points.size(); ++i) {
    const Channels mixed[] = {Channels(center_color), Channels(colors[std::min(i, last)]),
                              Channels(i < last    ? colors[i + 1]
                                       : i == last ? colors.front()
                                                   : colors.back())};
    const Triangle triangle(center, points[i], points[(i + 1) % points.size()]);
    triangle.ForEachPixel([&](int x, int y, const std::array<double, 3>& corners) {
      Channels color;
      for (int corner = 0; corner < 3; ++corner) color.Add(mixed[corner], corners[corner]);
      picture.SetColor(x, y, color.ToArgb());
    });
  }
}

}  // namespace

std::shared_ptr<const canvas::Bitmap> RenderPathGradient(const PathGradientBrush& brush) {
  std::vector<GradientColorStop> stops = brush.InterpolationColors;
  if (stops.empty() && brush.SurroundColors.size() == 1) {
    stops = {{brush.SurroundColors.front(), 0}, {brush.CenterColor, 1}};
  }
  if (brush.Boundary.IsEmpty() || (stops.empty() && brush.SurroundColors.empty())) return nullptr;

  const DrawingMatrix to_picture = DrawingMatrix::FromRectToRect(brush.Boundary.GetExactBounds(), {0, 0, kSide, kSide});
  DrawingPath outline = brush.Boundary;
  outline.Transform(to_picture);
  const PointF center = to_picture.TransformPoint(brush.Center);
  if (!outline.IsFinite() || !std::isfinite(center.X + center.Y)) return nullptr;

  auto picture = std::make_shared<canvas::Bitmap>(kSide, kSide);
  canvas::Paint outside;
  outside.Color = stops.empty() ? brush.SurroundColors.front().Argb : stops.front().Color.Argb;
  if (stops.empty()) {
    canvas::Canvas(*picture).Clear(outside.Color);
    FillByCorners(*picture, outline, center, brush.CenterColor, brush.SurroundColors);
  } else {
    FillByDistance(*picture, outline, center, stops);
    outline.SetFillType(canvas::FillType::EvenOdd);
    outline.AddRectangle({0, 0, kSide, kSide});
    canvas::Canvas(*picture).DrawPath(outline, outside);
  }
  return picture;
}

}  // namespace tavix
