#include "readers/location/bar_region_classifier.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "imaging/geometry.h"

namespace tavix {
namespace {

constexpr double kPi = std::numbers::pi;

// The direction in which most of an outline runs, weighted by length.
struct DominantDirection {
  Geometry::WeightedAngle Greatest;
  double Total = 0;
};

DominantDirection FindDominantDirection(const SkeletonGraph& skeleton, double tolerance) {
  // Pieces at least the tolerance apart start directions of their own; more than this many don't fit into half a turn
  // by much, and the smallest ones don't matter.
  std::array<Geometry::WeightedAngle, 16> directions;
  size_t count = 0;
  DominantDirection result;
  const auto& nodes = skeleton.Nodes();
  for (size_t i = 0; i < nodes.size(); ++i) {
    for (int32_t neighbour : nodes[i].GetNeighbours()) {
      if (neighbour < static_cast<int32_t>(i)) continue;
      Point upper = nodes[i].Position;
      Point lower = nodes[neighbour].Position;
      if (upper == lower) continue;
      if (lower.Y < upper.Y) std::swap(upper, lower);

      Geometry::WeightedAngle piece{Geometry::GetLine(upper, lower).Angle, Geometry::Distance(upper, lower)};
      result.Total += piece.Weight;
      auto end = directions.begin() + count;
      bool merged = std::any_of(directions.begin(), end, [&](Geometry::WeightedAngle& direction) {
        auto both = Geometry::MergeAngles(piece, direction, tolerance);
        if (both) direction = *both;
        return both.has_value();
      });
      if (!merged && count < directions.size()) directions[count++] = piece;
    }
  }
  for (size_t i = 0; i < count; ++i) {
    if (directions[i].Weight > result.Greatest.Weight) result.Greatest = directions[i];
  }
  return result;
}

}  // namespace

BarRegionClassifier::Columns BarRegionClassifier::CountColumns(const OrientedBox& box) {
  BoxSampler sampler(box, binary_);
  int width = sampler.Width();
  row_.resize(width);
  dark_counts_.assign(width, 0);
  constexpr int kMostRows = 64;  // tell as much as all rows of a large blot
  const int step = (sampler.Height() + kMostRows - 1) / kMostRows;
  int rows = 0;
  for (int y = 0; y < sampler.Height(); y += step, ++rows) {
    sampler.ReadRow(y, 0, width, row_.data());
    const uint8_t* __restrict pixels = row_.data();
    int32_t* __restrict counts = dark_counts_.data();
    for (int x = 0; x < width; ++x) counts[x] += pixels[x] == 0;
  }

  Columns columns;
  columns.Count = width;
  columns.Pixels = int64_t{width} * rows;
  bool was_light = false;
  for (int32_t dark : dark_counts_) {
    bool is_light = 2 * dark <= rows;
    columns.DarkPixels += dark;
    columns.Light += is_light;
    columns.LightRuns += is_light && !was_light;
    was_light = is_light;
  }
  return columns;
}

bool BarRegionClassifier::IsSlenderBar(std::span<const DarkRun> runs, BarRegion& region) const {
  // Sums over all pixels, relative to a corner so that they stay small.
  Rectangle bounds = region.Extremes.GetRectangle();
  double x_sum = 0, y_sum = 0, xx_sum = 0, yy_sum = 0, xy_sum = 0;
  for (const DarkRun& run : runs) {
    double count = run.End - run.Start;
    double middle = (run.Start + run.End - 1) / 2.0 - bounds.X;
    double y = run.Y - bounds.Y;
    x_sum += count * middle;
    y_sum += count * y;
    xx_sum += count * (middle * middle + (count * count - 1) / 12);
    yy_sum += count * y * y;
    xy_sum += count * middle * y;
  }
  double count = region.PixelCount;
  double xx = xx_sum / count - x_sum * x_sum / (count * count);
  double yy = yy_sum / count - y_sum * y_sum / (count * count);
  double xy = xy_sum / count - x_sum * y_sum / (count * count);

  // The sides of the rectangle whose pixels are spread in the same way.
  double difference = std::hypot(xx - yy, 2 * xy);
  double length = std::sqrt(6 * (xx + yy + difference) + 1);
  double width = std::sqrt(std::max(6 * (xx + yy - difference), 0.0) + 1);
  region.Fill = count / (length * width);
  constexpr double kLeastSlenderness = 3;
  constexpr double kLeastFill = 0.8;  // of that rectangle: a stroke with bends or serifs has less
  if (length < kLeastSlenderness * width || region.Fill < kLeastFill) return false;

  region.Fill = std::min(region.Fill, 1.0);
  region.Angle = std::atan2(2 * xy, xx - yy) / 2;
  region.Dominance = 1;
  region.Centre = {bounds.X + bounds.Width / 2, bounds.Y + bounds.Height / 2};
  BoxSides(region.Angle).Fit(region.Extremes, region.Box);
  return true;
}

bool BarRegionClassifier::IsLikeBars(const SkeletonGraph& skeleton, BarRegion& region) {
  constexpr int kLarge = 30;                 // pixels: in smaller regions directions are measured roughly
  constexpr double kLeastDominance = 0.375;  // of all edges that must share a direction
  constexpr double kClearDirection = 0.75;
  constexpr double kMixedDirections = 0.5;
  constexpr double kLargeArea = 1000;  // pixels, in which even thin bars
  constexpr double kLeastInk = 0.1;    // cover this share
  constexpr double kThinFill = 0.15;   // bars of one row: less is a drawing,
  constexpr double kSolidFill = 0.75;  // more a solid shape
  constexpr int kFewRuns = 5;          // light runs across: a single bar with ragged sides
  constexpr double kLongBar = 70;      // pixels: bars of that length, five times as long as the region is wide,
  constexpr double kSlenderness = 5;   // are no text
  Rectangle bounds = region.Extremes.GetRectangle();
  bool is_large = std::max(bounds.Width, bounds.Height) >= kLarge;
  auto [direction, total] = FindDominantDirection(skeleton, is_large ? kPi / 6 : kPi / 4);
  if (direction.Weight == 0 || direction.Weight < kLeastDominance * total) return false;

  region.Angle = direction.Angle;
  BoxSides(region.Angle).Fit(region.Extremes, region.Box);
  double area = region.Box.Length * region.Box.Width;
  if (area > kLargeArea && region.PixelCount < kLeastInk * area) return false;

  Columns columns = CountColumns(region.Box);
  region.BarCount = std::max(columns.LightRuns, 1);
  region.Fill = static_cast<double>(columns.DarkPixels) / std::max<int64_t>(columns.Pixels, 1);
  region.Dominance = direction.Weight / total;
  region.Centre = {bounds.X + bounds.Width / 2, bounds.Y + bounds.Height / 2};
  if (region.Box.Length < region.Box.Width && columns.LightRuns < kFewRuns) {
    // A short piece of a bar: what is longer runs along it.
    region.Angle = Geometry::PerpendicularAngle(region.Angle);
    BoxSides(region.Angle).Fit(region.Extremes, region.Box);
  }

  if (2 * columns.DarkPixels >= columns.Pixels) return true;
  if (region.Dominance > kClearDirection) {
    if (3 * std::max(columns.Light, 1) > columns.Count) return true;
    if (region.Box.Length > kLongBar && region.Box.Length / kSlenderness > region.Box.Width) return true;
  }
  return region.Fill >= kThinFill && region.Fill < kSolidFill && region.Dominance >= kMixedDirections;
}

}  // namespace tavix
