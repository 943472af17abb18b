#include "readers/postal/bar_finder.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace tavix {
namespace {

constexpr int kLargestSide = 100;  // pixels; bars of 12 pixels are shorter
constexpr float kSpeck = 4;        // pixels that noise adds to a bar

// A shape of which each row has one run, as every straight bar has at every angle: so it can be followed downwards
// without looking back. All sums are those of areas, not of points, counted from the shape's first run.
struct Shape {
  int32_t Left;  // of the last run
  int32_t Right;
  int32_t OriginX;
  int32_t OriginY;
  float Area = 0;  // negative: no bar
  float SumX = 0, SumY = 0, SumXX = 0, SumXY = 0, SumYY = 0;
  bool IsContinued = false;

  void AddRun(int y) {
    if (Area < 0) return;
    if (y - OriginY > kLargestSide || Right - Left > kLargestSide) {
      Area = -1;
      return;
    }
    const float length = static_cast<float>(Right - Left);
    const float middle = static_cast<float>(Left + Right - 2 * OriginX) / 2;
    const float row = static_cast<float>(y - OriginY) + 0.5f;
    Area += length;
    SumX += length * middle;
    SumY += length * row;
    SumXX += length * (middle * middle + length * length / 12);
    SumXY += length * middle * row;
    SumYY += length * (row * row + 1.0f / 12);
  }
};

// The rectangle with the shape's moments, when the shape fills it.
void AppendBar(const Shape& shape, std::vector<Bar>& bars) {
  constexpr float kLeastArea = 8;
  constexpr double kLeastWidth = 1.2;
  constexpr double kLeastFilling = 0.85;
  if (shape.Area < kLeastArea) return;
  const double area = shape.Area;
  const double x = shape.SumX / area;
  const double y = shape.SumY / area;
  const double xx = shape.SumXX / area - x * x;
  const double yy = shape.SumYY / area - y * y;
  const double xy = shape.SumXY / area - x * y;
  const double half_difference = (xx - yy) / 2;
  const double spread = std::sqrt(half_difference * half_difference + xy * xy);
  const double mean = (xx + yy) / 2;
  const double length = std::sqrt(12 * (mean + spread));
  const double width = std::sqrt(12 * std::max(mean - spread, 0.0));
  if (width < kLeastWidth || area < kLeastFilling * length * width) return;
  const double angle = std::atan2(xy, half_difference) / 2;
  bars.push_back({{shape.OriginX + x, shape.OriginY + y}, {std::cos(angle), std::sin(angle)}, length, width});
}

}  // namespace

std::vector<Bar> FindBars(const DarkPixels& pixels) {
  std::vector<Bar> bars;
  std::vector<int32_t> edges;
  std::vector<Shape> above, here;
  for (int y = 0; y < pixels.Height(); ++y) {
    const std::span<const int32_t> row = pixels.FindEdges(y, edges);
    here.clear();
    auto upper = above.begin();
    for (size_t i = 0; i + 1 < row.size(); i += 2) {
      const int32_t left = row[i];
      const int32_t right = row[i + 1];
      while (upper != above.end() && upper->Right <= left) ++upper;
      Shape shape{left, right, left, y};
      bool has_upper = false;
      for (auto touching = upper; touching != above.end() && touching->Left < right; ++touching) {
        const bool is_branch = touching->IsContinued;
        touching->IsContinued = true;
        if (!has_upper || (shape.Area >= 0 && shape.Area <= kSpeck)) {
          shape = *touching;
          if (is_branch) shape.Area = -1;
        } else if (touching->Area < 0 || touching->Area > kSpeck) {
          shape.Area = -1;
        }
        has_upper = true;
      }
      shape.Left = left;
      shape.Right = right;
      shape.IsContinued = false;
      shape.AddRun(y);
      here.push_back(shape);
    }
    for (const Shape& shape : above) {
      if (!shape.IsContinued) AppendBar(shape, bars);
    }
    above.swap(here);
  }
  for (const Shape& shape : above) AppendBar(shape, bars);
  return bars;
}

}  // namespace tavix
