#include "canvas/canvas.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <vector>

#include "base/saturate.h"
#include "canvas/path_painter.h"
#include "canvas/pixel_grid.h"

namespace tavix::canvas {

namespace {

// Whole pixels, from Start up to End.
struct PixelSpan {
  int Start;
  int End;
};

inline PixelSpan ToPixels(double edge1, double edge2) {
  const int pixel1 = ToPixelEdge(edge1);
  const int pixel2 = ToPixelEdge(edge2);
  return {pixel1 < pixel2 ? pixel1 : pixel2, pixel1 < pixel2 ? pixel2 : pixel1};
}

inline uint32_t* RowOf(Bitmap& bitmap, int y) { return reinterpret_cast<uint32_t*>(bitmap.Row(y)); }

uint32_t Premultiply(uint32_t color) {
  uint32_t pixel;
  StorePremultiplied(color, reinterpret_cast<uint8_t*>(&pixel));
  return pixel;
}

// Blends a premultiplied pixel over another, two channels at a time; x / 255 is rounded.
inline uint32_t Over(uint32_t source, uint32_t target) {
  const uint32_t rest = 255 - (source >> 24);
  auto scale = [rest](uint32_t channels) {
    channels = channels * rest + 0x00800080;
    return (channels + (channels >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
  };
  return source + (scale(target & 0x00FF00FF) | scale(target >> 8 & 0x00FF00FF) << 8);
}

// A color four times, in one register.
using FourPixels = uint32_t __attribute__((vector_size(16)));

inline void Store(uint32_t* target, FourPixels color) { std::memcpy(target, &color, sizeof color); }

// Fills `count` pixels of every row with kStores + 1 stores, the last of which may overlap the one before.
template <int kStores>
void FillNarrow(uint32_t* row, ptrdiff_t row_length, int rows, int count, FourPixels color) {
  for (; rows > 0; --rows, row += row_length) {
    for (int i = 0; i < kStores; ++i) Store(row + 4 * i, color);
    Store(row + count - 4, color);
  }
}

// Bars are a few pixels wide, and no two neighbours are alike. A loop over their pixels would end with a surprise for
// the processor in every row, so the common widths have code without one.
void FillOpaque(uint32_t* row, ptrdiff_t row_length, int rows, int count, FourPixels color) {
  switch ((count + 3) / 4) {
    case 2:
      return FillNarrow<1>(row, row_length, rows, count, color);
    case 3:
      return FillNarrow<2>(row, row_length, rows, count, color);
    case 4:
      return FillNarrow<3>(row, row_length, rows, count, color);
    case 5:
      return FillNarrow<4>(row, row_length, rows, count, color);
    default:
      for (; rows > 0; --rows, row += row_length) {
        int x = 0;
        for (; x + 4 <= count; x += 4) Store(row + x, color);
        for (; x < count; ++x) row[x] = color[0];
      }
  }
}

void FillBlended(uint32_t* row, ptrdiff_t row_length, int rows, int count, uint32_t pixel) {
  for (; rows > 0; --rows, row += row_length) {
    for (int x = 0; x < count; ++x) row[x] = Over(pixel, row[x]);
  }
}

// Blends a color over the columns of all rows, as far as they lie inside `area`.
void FillInside(Bitmap& bitmap, const Rectangle& area, std::span<const PixelSpan> columns, PixelSpan rows,
                uint32_t color) {
  // One bar after the other, but only a few rows at a time: these stay in the cache.
  constexpr int kRowsAtOnce = 8;
  const uint32_t pixel = Premultiply(color);
  const FourPixels four = {pixel, pixel, pixel, pixel};
  const int end_row = std::min(rows.End, area.Bottom());
  for (int y = std::max(rows.Start, area.Y); y < end_row; y += kRowsAtOnce) {
    const int row_count = std::min(kRowsAtOnce, end_row - y);
    for (const PixelSpan column : columns) {
      const int start = std::max(column.Start, area.X);
      const int count = std::min(column.End, area.Right()) - start;
      if (count <= 0) continue;
      if (color >> 24 == 255) {
        FillOpaque(RowOf(bitmap, y) + start, bitmap.Width(), row_count, count, four);
      } else {
        FillBlended(RowOf(bitmap, y) + start, bitmap.Width(), row_count, count, pixel);
      }
    }
  }
}

void FillColumnsInside(Bitmap& bitmap, const Region& clip, std::span<const PixelSpan> columns, PixelSpan rows,
                       uint32_t color) {
  for (const Rectangle& area : clip.RectanglesBetween(rows.Start, rows.End)) {
    FillInside(bitmap, area, columns, rows, color);
  }
}

bool IsTurned(const DrawingMatrix& matrix) { return matrix.M12() != 0 || matrix.M21() != 0; }

Path Parallelogram(PointF upper_left, PointF upper_right, PointF lower_left) {
  Path path;
  path.MoveTo(upper_left);
  path.LineTo(upper_right);
  path.LineTo({upper_right.X + lower_left.X - upper_left.X, upper_right.Y + lower_left.Y - upper_left.Y});
  path.LineTo(lower_left);
  path.Close();
  return path;
}

// Finds the corners of a path that is a rectangle along the axes once it has gone through the matrix: most shapes are.
bool IsRectangle(const Path& path, const DrawingMatrix& matrix, PointF& corner, PointF& opposite) {
  const std::vector<PointF>& points = path.Points();
  const bool has_last_corner_twice = points.size() == 5 && points.front() == points.back();
  if ((points.size() != 4 && !has_last_corner_twice) || path.Verbs()[0] != Path::Verb::Move) return false;
  for (size_t i = 1; i < points.size(); ++i) {
    if (path.Verbs()[i] != Path::Verb::Line) return false;
  }
  const PointF a = matrix.TransformPoint(points[0]);
  const PointF b = matrix.TransformPoint(points[1]);
  const PointF c = matrix.TransformPoint(points[2]);
  const PointF d = matrix.TransformPoint(points[3]);
  corner = a;
  opposite = c;
  return (a.X == b.X && b.Y == c.Y && c.X == d.X && d.Y == a.Y) ||
         (a.Y == b.Y && b.X == c.X && c.Y == d.Y && d.X == a.X);
}

// Pixels that are covered by the same share.
struct CoveredSpan {
  PixelSpan Pixels;
  double Share;
};

// The first pixel, those in the middle, and the last one.
std::array<CoveredSpan, 3> CoverSoftly(double edge1, double edge2) {
  constexpr double kFar = 1 << 30;
  const double start = std::clamp(std::min(edge1, edge2), -kFar, kFar);
  const double end = std::clamp(std::max(edge1, edge2), -kFar, kFar);
  const int first = static_cast<int>(std::floor(start));
  const int last = static_cast<int>(std::floor(end));
  if (first == last) return {{{{first, first + 1}, end - start}}};
  return {{{{first, first + 1}, first + 1 - start}, {{first + 1, last}, 1}, {{last, last + 1}, end - last}}};
}

void FillSoftRectangle(Bitmap& bitmap, const Region& clip, PointF corner, PointF opposite, uint32_t color) {
  for (const CoveredSpan& rows : CoverSoftly(corner.Y, opposite.Y)) {
    for (const CoveredSpan& columns : CoverSoftly(corner.X, opposite.X)) {
      const auto alpha = static_cast<uint32_t>((color >> 24) * rows.Share * columns.Share + 0.5);
      if (alpha == 0) continue;
      const PixelSpan column[] = {columns.Pixels};
      FillColumnsInside(bitmap, clip, column, rows.Pixels, (color & 0xFFFFFF) | alpha << 24);
    }
  }
}

// The pixels of a line along an axis that its dashes cover: each pixel asks for the dash at its own centre.
std::vector<PixelSpan> DashesAlong(PixelSpan line, double start, double scale, const Paint& paint) {
  const double period = paint.DashPeriod();
  if (period == 0) return {line};
  std::vector<PixelSpan> dashes;
  for (int pixel = line.Start; pixel < line.End; ++pixel) {
    double position = std::fmod(std::abs((pixel + kPixelCenter - start) / scale) + paint.DashPhase, period);
    if (position < 0) position += period;
    size_t entry = 0;
    while (entry + 1 < paint.Dashes.size() && position > paint.Dashes[entry]) position -= paint.Dashes[entry++];
    if (entry % 2 != 0) continue;
    if (!dashes.empty() && dashes.back().End == pixel) {
      ++dashes.back().End;
    } else {
      dashes.push_back({pixel, pixel + 1});
    }
  }
  return dashes;
}

// A line along an axis, from one pixel coordinate to another: each of its dashes is a rectangle.
void DrawHardLine(Bitmap& bitmap, const Region& clip, const DrawingMatrix& matrix, PointF from, PointF to,
                  const Paint& paint) {
  const double x_scale = matrix.M11();
  const double y_scale = matrix.M22();
  const double x = from.X * x_scale + matrix.Dx();
  const double y = from.Y * y_scale + matrix.Dy();
  const Rectangle bounds = clip.GetBounds();
  auto across = [&](double center, double scale) {
    const double half_width = paint.StrokeWidth == 0 ? 0.5 : paint.StrokeWidth * std::abs(scale) / 2;
    return ToPixels(center - half_width, center + half_width);
  };
  auto along = [&](double start, double end, double scale, PixelSpan limits) {
    const PixelSpan line = ToPixels(start, end);
    return DashesAlong({std::max(line.Start, limits.Start), std::min(line.End, limits.End)}, start, scale, paint);
  };
  if (from.Y == to.Y) {
    const auto dashes = along(x, to.X * x_scale + matrix.Dx(), x_scale, {bounds.X, bounds.Right()});
    FillColumnsInside(bitmap, clip, dashes, across(y, y_scale), paint.Color);
  } else {
    const PixelSpan column[] = {across(x, x_scale)};
    for (PixelSpan dash : along(y, to.Y * y_scale + matrix.Dy(), y_scale, {bounds.Y, bounds.Bottom()})) {
      FillColumnsInside(bitmap, clip, column, dash, paint.Color);
    }
  }
}

// Where the centres of a bitmap's pixels lie in an image that is drawn onto a parallelogram.
class ImageMapping {
 public:
  ImageMapping(const Bitmap& image, const RectangleF& source, PointF upper_left, PointF upper_right, PointF lower_left)
      : image_(image),
        source_(source),
        last_x_(std::min(image.Width(), Saturate(std::ceil(source.Right()))) - 1),
        last_y_(std::min(image.Height(), Saturate(std::ceil(source.Bottom()))) - 1),
        origin_(upper_left) {
    double right_x = double{upper_right.X} - upper_left.X;
    double right_y = double{upper_right.Y} - upper_left.Y;
    double down_x = double{lower_left.X} - upper_left.X;
    double down_y = double{lower_left.Y} - upper_left.Y;
    // Products of two floats are exact, so each step is one rounding away from the true ratio.
    double area = right_x * down_y - right_y * down_x;
    x_per_column_ = source.Width * down_y / area;
    x_per_row_ = -(source.Width * down_x) / area;
    y_per_column_ = -(source.Height * right_y) / area;
    y_per_row_ = source.Height * right_x / area;
  }

  bool IsFinite() const {
    return std::isfinite(x_per_column_ + x_per_row_ + y_per_column_ + y_per_row_) &&
           std::isfinite(origin_.X + origin_.Y + source_.X + source_.Y);
  }

  // Draws pixels of one row, each the nearest of the image.
  void DrawRow(uint32_t* row, int y, int start, int end) const {
    const double column = start + kPixelCenter - origin_.X;
    const double line = y + kPixelCenter - origin_.Y;
    const double image_x = source_.X + column * x_per_column_ + line * x_per_row_;
    const double image_y = source_.Y + column * y_per_column_ + line * y_per_row_;
    const double first_x = std::floor(source_.X);
    const double first_y = std::floor(source_.Y);
    const uint32_t* pixels = reinterpret_cast<const uint32_t*>(image_.Pixels());
    const ptrdiff_t width = image_.Width();
    for (int x = start; x < end; ++x) {
      const int i = x - start;
      const int from_x = static_cast<int>(std::clamp(image_x + i * x_per_column_, first_x, last_x_));
      const int from_y = static_cast<int>(std::clamp(image_y + i * y_per_column_, first_y, last_y_));
      const uint32_t pixel = pixels[from_y * width + from_x];
      row[x] = pixel >> 24 == 255 ? pixel : Over(pixel, row[x]);
    }
  }

 private:
  const Bitmap& image_;
  RectangleF source_;  // inside the image
  double last_x_;
  double last_y_;
  PointF origin_;
  double x_per_column_;
  double x_per_row_;
  double y_per_column_;
  double y_per_row_;
};

}  // namespace

Canvas::Canvas(Bitmap& bitmap) : bitmap_(bitmap), clip_(Rectangle{0, 0, bitmap.Width(), bitmap.Height()}) {}

void Canvas::SetMatrix(const DrawingMatrix& matrix) {
  matrix_ = matrix;
  const double area = matrix.GetDeterminant();
  is_drawable_ = area != 0 && std::isfinite(area) && std::isfinite(matrix.Dx() + matrix.Dy());
}

void Canvas::ClipPath(const Path& path, CombineMode mode) {
  ClipRegion(Region(path, {0, 0, bitmap_.Width(), bitmap_.Height()}, matrix_), mode);
}

void Canvas::ClipRegion(const Region& region, CombineMode mode) {
  clip_.Combine(region, mode);
  const Rectangle whole{0, 0, bitmap_.Width(), bitmap_.Height()};
  if (!whole.Contains(clip_.GetBounds())) clip_.Combine(Region(whole), CombineMode::Intersect);
}

void Canvas::Clear(uint32_t color) {
  const uint32_t pixel = Premultiply(color);
  for (const Rectangle& area : clip_.Rectangles()) {
    for (int y = area.Y; y < area.Bottom(); ++y) std::fill_n(RowOf(bitmap_, y) + area.X, area.Width, pixel);
  }
}

void Canvas::FillRect(const RectangleF& rectangle, uint32_t color) {
  const Column column[] = {{rectangle.X, rectangle.Width}};
  FillColumns(column, rectangle.Y, rectangle.Height, color);
}

void Canvas::FillColumns(std::span<const Column> columns, float y, float height, uint32_t color) {
  if (!is_drawable_ || !(height > 0)) return;
  if (IsTurned(matrix_)) {
    Paint paint;
    paint.Color = color;
    for (const Column& column : columns) {
      Path path;
      if (column.Width > 0) path.AddRect(column.X, y, column.X + column.Width, y + height);
      DrawPath(path, paint);
    }
    return;
  }

  // Sums of floats are exact in double: bars at places with the same fraction keep equal widths.
  const double x_scale = matrix_.M11();
  const double x_offset = matrix_.Dx();
  const double y_scale = matrix_.M22();
  const PixelSpan rows = ToPixels(y * y_scale + matrix_.Dy(), (double{y} + height) * y_scale + matrix_.Dy());
  constexpr size_t kColumnsAtOnce = 128;
  PixelSpan pixels[kColumnsAtOnce];
  while (!columns.empty()) {
    const auto batch = columns.first(std::min(columns.size(), kColumnsAtOnce));
    for (size_t i = 0; i < batch.size(); ++i) {
      const double x = batch[i].X;
      const double width = batch[i].Width > 0 ? batch[i].Width : 0;
      pixels[i] = ToPixels(x * x_scale + x_offset, (x + width) * x_scale + x_offset);
    }
    FillColumnsInside(bitmap_, clip_, {pixels, batch.size()}, rows, color);
    columns = columns.subspan(batch.size());
  }
}

void Canvas::DrawPath(const Path& path, const Paint& paint) {
  if (!is_drawable_) return;
  if (paint.Style == Paint::Style::Fill && !paint.IsAntiAliased) {
    Region region(path, clip_.GetBounds(), matrix_);
    region.Combine(clip_, CombineMode::Intersect);
    if (paint.Pattern) return PaintRegion(bitmap_, region, matrix_, paint);
    for (const Rectangle& area : region.Rectangles()) {
      const PixelSpan columns[] = {{area.X, area.Right()}};
      FillInside(bitmap_, area, columns, {area.Y, area.Bottom()}, paint.Color);
    }
    return;
  }
  PointF corner;
  PointF opposite;
  const bool is_plain_fill = paint.Style == Paint::Style::Fill && !paint.Pattern;
  if (is_plain_fill && IsRectangle(path, matrix_, corner, opposite)) {
    FillSoftRectangle(bitmap_, clip_, corner, opposite, paint.Color);
  } else {
    PaintPath(bitmap_, clip_, matrix_, path, paint);
  }
}

void Canvas::DrawLine(PointF from, PointF to, const Paint& paint) {
  if (!is_drawable_) return;
  const bool is_along_axis = !IsTurned(matrix_) && (from.X == to.X || from.Y == to.Y);
  if (is_along_axis && !paint.IsAntiAliased && paint.StrokeCap == Paint::Cap::Butt) {
    DrawHardLine(bitmap_, clip_, matrix_, from, to, paint);
    return;
  }
  Path path;
  path.MoveTo(from);
  path.LineTo(to);
  Paint stroke = paint;
  stroke.Style = Paint::Style::Stroke;
  DrawPath(path, stroke);
}

void Canvas::DrawImage(const Bitmap& image, const RectangleF& source, PointF upper_left, PointF upper_right,
                       PointF lower_left) {
  if (!is_drawable_ || !(source.Width > 0 && source.Height > 0)) return;
  RectangleF part = source;
  if (source.X < 0 || source.Y < 0 || source.Right() > image.Width() || source.Bottom() > image.Height()) {
    const PointF corners[] = {upper_left, upper_right, lower_left};
    const DrawingMatrix placement = DrawingMatrix::FromRectToParallelogram(source, corners);
    const float left = std::max(0.0f, source.X);
    const float top = std::max(0.0f, source.Y);
    const float right = std::min<float>(image.Width(), source.Right());
    const float bottom = std::min<float>(image.Height(), source.Bottom());
    if (!(left < right && top < bottom)) return;
    part = {left, top, right - left, bottom - top};
    upper_left = placement.TransformPoint({left, top});
    upper_right = placement.TransformPoint({right, top});
    lower_left = placement.TransformPoint({left, bottom});
  }

  upper_left = matrix_.TransformPoint(upper_left);
  upper_right = matrix_.TransformPoint(upper_right);
  lower_left = matrix_.TransformPoint(lower_left);
  const ImageMapping mapping(image, part, upper_left, upper_right, lower_left);
  if (!mapping.IsFinite()) return;
  Region region(Parallelogram(upper_left, upper_right, lower_left), clip_.GetBounds());
  region.Combine(clip_, CombineMode::Intersect);
  for (const Rectangle& area : region.Rectangles()) {
    for (int y = area.Y; y < area.Bottom(); ++y) mapping.DrawRow(RowOf(bitmap_, y), y, area.X, area.Right());
  }
}

}  // namespace tavix::canvas
