#include "readers/postal/bar_finder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>

namespace tavix {
namespace {

constexpr int kLargestSide = 100;  // pixels; bars of 12 pixels are shorter
constexpr float kSpeck = 4;        // pixels that noise adds to a bar
constexpr float kLeastArea = 8;

// The sums of a shape's area, not of points, counted from its first run.
struct Moments {
  float Area;
  float X, Y, XX, XY, YY;
  int32_t OriginX;
  int32_t OriginY;

  void AddRun(int32_t left, int32_t right, int y) {
    constexpr float kSquareOfUnit = 1.0f / 12;  // the mean square of the distances from its middle
    const float length = static_cast<float>(right - left);
    const float middle = static_cast<float>(left + right - 2 * OriginX) / 2;
    const float row = static_cast<float>(y - OriginY) + 0.5f;
    Area += length;
    X += length * middle;
    Y += length * row;
    XX += length * (middle * middle + length * length * kSquareOfUnit);
    XY += length * middle * row;
    YY += length * (row * row + kSquareOfUnit);
  }
};

// A shape of which each row has one run, as every straight bar has at every angle: so it can be followed downwards
// without looking back.
struct Shape {
  int32_t Left;  // of the last run
  int32_t Right;
  bool IsContinued;
  Moments Sums;  // with a negative area where it is no bar

  bool IsSpeck() const { return Sums.Area >= 0 && Sums.Area <= kSpeck; }
};

// Which parts of a strip of rows hold nothing but noise. A pixel of a bar mostly has the color of a neighbour on one
// side at least, the same one all along the bar; in noise no side is better than any other.
class NoiseMap {
 public:
  explicit NoiseMap(const DarkPixels& pixels) : pixels_(pixels), is_noise_(pixels.Width() / kPart + 1) {}

  // Rows come from the top down. False when there is no noise in row y, which has that many edges: so pictures without
  // any cost nothing.
  bool GoToRow(int y, size_t edge_count) {
    constexpr double kLeastDensity = 0.4;
    const bool may_be_noise = static_cast<double>(edge_count) > kLeastDensity * pixels_.Width();
    if (y >= end_) {
      end_ = y - y % kRows + kRows;
      is_measured_ = false;
    }
    if (may_be_noise && !is_measured_) Measure(end_ - kRows);
    is_measured_ |= may_be_noise;
    return is_measured_;
  }
  bool IsNoise(int x) const { return is_noise_[x / kPart]; }

 private:
  static constexpr int kRows = 16;
  static constexpr int kPart = 64;  // pixels

  void Measure(int top) {
    constexpr int kLeastChanges = kRows * kPart * 46 / 100;  // half of the pixels, but for chance
    const int width = pixels_.Width();
    std::fill(is_noise_.begin(), is_noise_.end(), false);
    if (top == 0 || top + kRows > pixels_.Height()) return;
    for (auto& changes : changes_) changes.assign(is_noise_.size() * kPart, 0);
    for (int y = top; y < top + kRows; ++y) {
      const uint8_t* here = pixels_.Row(y);
      const uint8_t* above = pixels_.Row(y - 1);
      Count(here, here - 1, changes_[0].data(), width);
      for (int side : {-1, 0, 1}) Count(here, above + side, changes_[side + 2].data(), width);
    }
    for (int part = 0; part < width / kPart; ++part) {
      is_noise_[part] = std::ranges::all_of(changes_, [&](const std::vector<uint8_t>& changes) {
        const auto first = changes.begin() + part * kPart;
        return std::accumulate(first, first + kPart, 0) >= kLeastChanges;
      });
    }
  }

  static void Count(const uint8_t* here, const uint8_t* beside, uint8_t* __restrict changes, int width) {
    for (int x = 0; x < width; ++x) changes[x] = static_cast<uint8_t>(changes[x] + (here[x] ^ beside[x]));
  }

  const DarkPixels& pixels_;
  std::array<std::vector<uint8_t>, 4> changes_;  // how often each column differs: to the left, and in the row above
  std::vector<uint8_t> is_noise_;
  int end_ = 0;  // of the strip
  bool is_measured_ = false;
};

// The rectangle with a shape's moments, when the shape fills it.
void AppendBar(const Moments& sums, std::vector<Bar>& bars) {
  constexpr double kLeastWidth = 1.2;
  constexpr double kLeastFilling = 0.85;
  // Where a long bar reaches beyond its neighbours its surroundings are lighter and it is wider: then it fills less of
  // the rectangle with its moments.
  constexpr double kWiderEnds = 0.3;     // pixels
  constexpr double kLong = 3;            // times the width
  constexpr double kLeastSpread = 0.18;  // of the mean square; the shortest bars are about 1.2 times as long as wide
  const double area = sums.Area;
  const double x = sums.X / area;
  const double y = sums.Y / area;
  const double xx = sums.XX / area - x * x;
  const double yy = sums.YY / area - y * y;
  const double xy = sums.XY / area - x * y;
  const double half_difference = (xx - yy) / 2;
  const double mean = (xx + yy) / 2;
  const double spread_square = half_difference * half_difference + xy * xy;
  if (spread_square < kLeastSpread * kLeastSpread * mean * mean) return;
  const double spread = std::sqrt(spread_square);
  const double length = std::sqrt(12 * (mean + spread));
  const double width = std::sqrt(12 * std::max(mean - spread, 0.0));
  const double least_width = length > kLong * width ? width - kWiderEnds : width;
  if (width < kLeastWidth || area < kLeastFilling * length * least_width) return;
  const double angle = std::atan2(xy, half_difference) / 2;
  bars.push_back({{sums.OriginX + x, sums.OriginY + y}, {std::cos(angle), std::sin(angle)}, length, width});
}

}  // namespace

std::vector<Bar> FindBars(const DarkPixels& pixels) {
  std::vector<Bar> bars;
  std::vector<int32_t> edges;
  // The shapes in the row above and in this one; behind the last one stands one that no run reaches.
  constexpr int32_t kBeyond = std::numeric_limits<int32_t>::max();
  std::vector<Shape> shapes_above(pixels.Width() / 2 + size_t{2}), shapes_here(shapes_above.size());
  NoiseMap noise(pixels);
  Shape* above = shapes_above.data();
  Shape* here = shapes_here.data();
  above->Left = above->Right = kBeyond;
  auto take_if_ended = [&](const Shape& shape) {
    if (shape.Sums.Area >= kLeastArea && !shape.IsContinued) AppendBar(shape.Sums, bars);
  };
  for (int y = 0; y <= pixels.Height(); ++y) {
    const std::span<const int32_t> row = y < pixels.Height() ? pixels.FindEdges(y, edges) : std::span<int32_t>();
    const bool has_noise = noise.GoToRow(y, row.size());
    Shape* upper = above;
    Shape* next = here;
    for (size_t i = 0; i + 1 < row.size(); i += 2) {
      const int32_t left = row[i];
      const int32_t right = row[i + 1];
      if (has_noise && noise.IsNoise(left)) continue;
      Shape& shape = *next++;
      shape.Left = left;
      shape.Right = right;
      shape.IsContinued = false;
      for (; upper->Right <= left; ++upper) take_if_ended(*upper);
      // Goes on with the only shape that it touches; specks of noise don't count.
      const Shape* continued = nullptr;
      bool is_bar = true;
      for (Shape* touching = upper; touching->Left < right; ++touching) {
        if (!continued || (is_bar && continued->IsSpeck())) {
          continued = touching;
          is_bar = !touching->IsContinued;
        } else if (!touching->IsSpeck()) {
          is_bar = false;
        }
        touching->IsContinued = true;
      }
      const Moments sums = continued ? continued->Sums : Moments{0, 0, 0, 0, 0, 0, left, y};
      if (is_bar && sums.Area >= 0 && y - sums.OriginY <= kLargestSide && right - left <= kLargestSide) {
        shape.Sums = sums;
        shape.Sums.AddRun(left, right, y);
      } else {
        shape.Sums.Area = -1;
      }
    }
    next->Left = next->Right = kBeyond;
    for (; upper->Left != kBeyond; ++upper) take_if_ended(*upper);
    std::swap(above, here);
  }
  return bars;
}

}  // namespace tavix
