#include "imaging/gray_image.h"

#include <algorithm>
#include <string>

#include "imaging/bresenham_line.h"

namespace tavix {
namespace {

BresenhamLine ClipLine(const GrayImage& image, Point from, Point to) {
  if (image.IsEmpty()) throw IndexOutOfRangeException("An empty image has no line.");
  return BresenhamLine(image.Clip(from), image.Clip(to));
}

// The value at `index` of a table of `count` values, calculated when it is still 0.
template <typename Calculate>
uint8_t Remember(std::vector<uint8_t>& table, int count, int index, Calculate calculate) {
  if (table.empty()) table.resize(count);
  if (table[index] == 0) table[index] = calculate();
  return table[index];
}

}  // namespace

GrayImage::GrayImage(std::span<const uint8_t> pixels, int width)
    : GrayImage(width, width > 0 ? static_cast<int>(pixels.size() / width) : 0, kUnfilled) {
  if (width == 0 || pixels.size() != Pixels.size()) {
    throw ArgumentException(std::to_string(pixels.size()) + " bytes don't make rows of " + std::to_string(width) +
                            " pixels.");
  }
  std::copy(pixels.begin(), pixels.end(), Pixels.begin());
}

Point GrayImage::Clip(Point point) const {
  return {std::max(0, std::min(point.X, Width - 1)), std::max(0, std::min(point.Y, Height - 1))};
}

uint8_t GrayImage::GetPixel(Point point) const {
  int64_t index = int64_t{point.Y} * Width + point.X;
  if (index < 0 || index >= static_cast<int64_t>(Pixels.size())) {
    throw IndexOutOfRangeException("The pixel (" + std::to_string(point.X) + ", " + std::to_string(point.Y) +
                                   ") lies outside the image.");
  }
  return Pixels[index];
}

std::vector<Point> GrayImage::GetLinePoints(Point from, Point to) const { return ClipLine(*this, from, to).ToVector(); }

std::vector<int32_t> GrayImage::GetRunLengths(Point from, Point to, int threshold) const {
  BresenhamLine line = ClipLine(*this, from, to);
  std::vector<int32_t> runs = {0};
  bool dark = GetPixel(Clip(from)) < threshold;
  for (Point point : line) {
    if ((Row(point.Y)[point.X] < threshold) != dark) {
      dark = !dark;
      runs.push_back(0);
    }
    ++runs.back();
  }
  return runs;
}

uint8_t GrayImage::GetLineThreshold(Point a, Point b) const {
  BresenhamLine line = ClipLine(*this, a, b);
  a = Clip(a);
  b = Clip(b);
  if (a.X == b.X) return GetColumnThreshold(a.X);
  if (a.Y == b.Y) return GetRowThreshold(a.Y);
  GrayHistogram histogram{};
  for (Point point : line) ++histogram[Row(point.Y)[point.X]];
  return static_cast<uint8_t>(GetSplitThreshold(histogram));
}

uint8_t GrayImage::GetRowThreshold(int y) const {
  auto calculate = [&] { return static_cast<uint8_t>(GetSplitThreshold(CountGrays(Row(y), Width, 1, Width))); };
  return frozen_ ? Remember(row_thresholds_, Height, y, calculate) : calculate();
}

uint8_t GrayImage::GetColumnThreshold(int x) const {
  auto calculate = [&] {
    PixelLine column = GetColumn(x);
    return static_cast<uint8_t>(GetSplitThreshold(CountGrays(column.First, 1, Height, column.Step)));
  };
  return frozen_ ? Remember(column_thresholds_, Width, x, calculate) : calculate();
}

uint8_t GrayImage::GetMiddleThresholdIn(const Rectangle& rectangle) const {
  const auto& [x, y, width, height] = rectangle;
  if (width == 0 || height == 0) return GetLineThreshold({x, y}, {rectangle.Right(), rectangle.Bottom()});

  int threshold = 0;
  if (width > 0 && height > 0) {
    int64_t first = int64_t{y} * Width + x;
    int64_t last = (int64_t{y} + height - 1) * Width + x + width - 1;
    if (first < 0 || last >= static_cast<int64_t>(Pixels.size())) {
      throw IndexOutOfRangeException("A rectangle of " + std::to_string(width) + " x " + std::to_string(height) +
                                     " pixels at (" + std::to_string(x) + ", " + std::to_string(y) +
                                     ") does not lie inside the image.");
    }
    threshold = GetMiddleThreshold(CountGrays(Pixels.data() + first, width, height, Width));
  }
  if (threshold == 0) throw ScanFailureException("No threshold parts a black rectangle.");
  return static_cast<uint8_t>(threshold);
}

uint8_t GrayImage::GetRegionThreshold(const Quadrilateral& corners) const {
  return GetMiddleThresholdIn({corners.TopLeft.X, corners.TopLeft.Y, corners.TopRight.X - corners.TopLeft.X,
                               corners.BottomLeft.Y - corners.TopLeft.Y});
}

uint8_t GrayImage::GetThreshold() const {
  if (threshold_ == 0) threshold_ = GetMiddleThresholdIn({0, 0, Width, Height});
  return threshold_;
}

}  // namespace tavix
