#include "canvas/region.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <new>
#include <utility>
#include <vector>

#include "base/saturate.h"
#include "canvas/pixel_grid.h"

namespace tavix::canvas {

namespace {

// Coordinates in pixels. Sums of floats are exact in double, so a clip has the edges of a rectangle filled there.
struct PixelPoint {
  double x;
  double y;
};

// One line of an outline, over the pixel rows whose centres it passes.
struct Edge {
  int first_row;
  int end_row;
  int winding;  // 1 downwards, -1 upwards
  PixelPoint top;
  double slope;  // x per row

  double XAtCenterOf(int row) const { return top.x + (row + kPixelCenter - top.y) * slope; }
};

class EdgeList {
 public:
  EdgeList(int top, int bottom) : top_(top), bottom_(bottom) {}

  void AddLine(PixelPoint from, PixelPoint to) {
    const int winding = from.y <= to.y ? 1 : -1;
    if (winding < 0) std::swap(from, to);
    const int first_row = std::max(top_, ToPixelEdge(from.y));
    const int end_row = std::min(bottom_, ToPixelEdge(to.y));
    if (first_row < end_row) edges_.push_back({first_row, end_row, winding, from, (to.x - from.x) / (to.y - from.y)});
  }

  void AddCubic(PixelPoint start, PixelPoint control1, PixelPoint control2, PixelPoint end) {
    constexpr double kTolerance = 0.05;  // how far chords may leave the curve, in pixels
    const double bend = std::max(Bend(start, control1, control2), Bend(control1, control2, end));
    const int chords = std::clamp(Saturate(std::ceil(std::sqrt(0.75 * bend / kTolerance))), 1, 1000);
    PixelPoint previous = start;
    for (int i = 1; i <= chords; ++i) {
      const double t = double(i) / chords;
      const double s = 1 - t;
      auto at = [=](double p0, double p1, double p2, double p3) {
        return s * s * s * p0 + 3 * t * s * s * p1 + 3 * s * t * t * p2 + t * t * t * p3;
      };
      const PixelPoint point{at(start.x, control1.x, control2.x, end.x), at(start.y, control1.y, control2.y, end.y)};
      AddLine(previous, point);
      previous = point;
    }
  }

  std::vector<Edge> TakeSorted() {
    std::sort(edges_.begin(), edges_.end(), [](const Edge& a, const Edge& b) { return a.first_row < b.first_row; });
    return std::move(edges_);
  }

 private:
  static double Bend(PixelPoint a, PixelPoint b, PixelPoint c) {
    return std::hypot(a.x - 2 * b.x + c.x, a.y - 2 * b.y + c.y);
  }

  int top_;
  int bottom_;
  std::vector<Edge> edges_;
};

std::vector<Edge> EdgesOf(const Path& path, const DrawingMatrix& matrix, int top, int bottom) {
  EdgeList edges(top, bottom);
  PixelPoint start{0, 0};
  PixelPoint current{0, 0};
  auto to_pixels = [&](PointF point) {
    const double x = point.X;
    const double y = point.Y;
    return PixelPoint{x * matrix.M11() + y * matrix.M21() + matrix.Dx(),
                      x * matrix.M12() + y * matrix.M22() + matrix.Dy()};
  };
  auto close = [&] {
    edges.AddLine(current, start);
    current = start;
  };
  path.ForEachVerb([&](Path::Verb verb, const PointF* points) {
    if (verb == Path::Verb::Move || verb == Path::Verb::Close) close();
    if (verb == Path::Verb::Close) return;
    const PixelPoint end = to_pixels(points[Path::PointCount(verb) - 1]);
    if (verb == Path::Verb::Move) start = end;
    if (verb == Path::Verb::Line) edges.AddLine(current, end);
    if (verb == Path::Verb::Cubic) edges.AddCubic(current, to_pixels(points[0]), to_pixels(points[1]), end);
    current = end;
  });
  close();
  return edges.TakeSorted();
}

struct Crossing {
  double x;
  int winding;
};

// The pixels of a path as rectangles. Rows are found one by one, but rows between the same vertical lines at once.
std::vector<Rectangle> PixelsOf(const Path& path, const Rectangle& limits, const DrawingMatrix& matrix) {
  std::vector<Rectangle> pixels;
  if (!path.IsFinite()) return pixels;
  const std::vector<Edge> edges = EdgesOf(path, matrix, limits.Y, limits.Bottom());
  std::vector<Edge> active;
  std::vector<Crossing> crossings;
  size_t next = 0;
  int row = 0;
  while (next < edges.size() || !active.empty()) {
    if (active.empty()) row = edges[next].first_row;
    for (; next < edges.size() && edges[next].first_row == row; ++next) active.push_back(edges[next]);

    crossings.clear();
    int end_row = next < edges.size() ? edges[next].first_row : limits.Bottom();
    for (const Edge& edge : active) {
      crossings.push_back({edge.XAtCenterOf(row), edge.winding});
      end_row = std::min(end_row, edge.slope == 0 ? edge.end_row : row + 1);
    }
    std::sort(crossings.begin(), crossings.end(), [](const Crossing& a, const Crossing& b) { return a.x < b.x; });

    int winding = 0;
    for (size_t i = 0; i + 1 < crossings.size(); ++i) {
      winding = path.FillType() == FillType::EvenOdd ? 1 - winding : winding + crossings[i].winding;
      if (winding == 0) continue;
      int left = std::max(limits.X, ToPixelEdge(crossings[i].x));
      int right = std::min(limits.Right(), ToPixelEdge(crossings[i + 1].x));
      if (left < right) pixels.push_back({left, row, right - left, end_row - row});
    }
    row = end_row;
    std::erase_if(active, [row](const Edge& edge) { return edge.end_row <= row; });
  }
  return pixels;
}

// cairo knows how to combine sets of rectangles.
class CairoRegion {
 public:
  explicit CairoRegion(const std::vector<Rectangle>& rectangles) {
    std::vector<cairo_rectangle_int_t> copies;
    copies.reserve(rectangles.size());
    for (const Rectangle& r : rectangles) copies.push_back({r.X, r.Y, r.Width, r.Height});
    region_.reset(cairo_region_create_rectangles(copies.data(), static_cast<int>(copies.size())));
    Check(cairo_region_status(region_.get()));
  }

  void Combine(const CairoRegion& other, cairo_status_t (*operation)(cairo_region_t*, const cairo_region_t*)) {
    Check(operation(region_.get(), other.region_.get()));
  }

  std::vector<Rectangle> GetRectangles() const {
    std::vector<Rectangle> rectangles(cairo_region_num_rectangles(region_.get()));
    for (size_t i = 0; i < rectangles.size(); ++i) {
      cairo_rectangle_int_t r;
      cairo_region_get_rectangle(region_.get(), static_cast<int>(i), &r);
      rectangles[i] = {r.x, r.y, r.width, r.height};
    }
    return rectangles;
  }

 private:
  static void Check(cairo_status_t status) {
    if (status != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
  }

  struct Free {
    void operator()(cairo_region_t* region) const { cairo_region_destroy(region); }
  };
  std::unique_ptr<cairo_region_t, Free> region_;
};

}  // namespace

Region::Region(std::vector<Rectangle> rectangles) : rectangles_(std::move(rectangles)) {
  if (rectangles_.empty()) return;
  bounds_ = rectangles_.front();
  for (const Rectangle& rectangle : rectangles_) bounds_ = Union(bounds_, rectangle);
}

Region::Region(const Rectangle& rectangle)
    : Region(rectangle.Width > 0 && rectangle.Height > 0 ? std::vector{rectangle} : std::vector<Rectangle>()) {}

Region::Region(const Path& path, const Rectangle& limits, const DrawingMatrix& matrix)
    : Region(CairoRegion(PixelsOf(path, limits, matrix)).GetRectangles()) {}

void Region::Combine(const Region& other, CombineMode mode) {
  if (mode == CombineMode::Replace) {
    *this = other;
    return;
  }
  if (mode == CombineMode::Intersect && rectangles_.size() == 1 && other.rectangles_.size() == 1) {
    *this = Region(Intersect(bounds_, other.bounds_));
    return;
  }
  CairoRegion region(rectangles_);
  CairoRegion other_region(other.rectangles_);
  switch (mode) {
    case CombineMode::Intersect:
      region.Combine(other_region, cairo_region_intersect);
      break;
    case CombineMode::Union:
      region.Combine(other_region, cairo_region_union);
      break;
    case CombineMode::Xor:
      region.Combine(other_region, cairo_region_xor);
      break;
    case CombineMode::Exclude:
      region.Combine(other_region, cairo_region_subtract);
      break;
    case CombineMode::Complement:
      std::swap(region, other_region);
      region.Combine(other_region, cairo_region_subtract);
      break;
    case CombineMode::Replace:
      break;
  }
  *this = Region(region.GetRectangles());
}

std::span<const Rectangle> Region::RectanglesBetween(int top, int bottom) const {
  // Rectangles that share a row have the same rows.
  const auto first = std::ranges::partition_point(rectangles_, [=](const Rectangle& r) { return r.Bottom() <= top; });
  const auto end = std::partition_point(first, rectangles_.end(), [=](const Rectangle& r) { return r.Y < bottom; });
  return {first, end};
}

bool Region::Contains(const Region& other) const {
  if (rectangles_.empty() || other.rectangles_.empty()) return false;
  Region rest = other;
  rest.Combine(*this, CombineMode::Exclude);
  return rest.rectangles_.empty();
}

}  // namespace tavix::canvas
