#include "readers/location/bar_grouper.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

#include "imaging/geometry.h"

namespace tavix {
namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kAngleTolerance = kPi / 8;
constexpr double kMaxLengthRatio = 4.5;

int64_t SquaredDistance(Point a, Point b) {
  int64_t x = int64_t{a.X} - b.X;
  int64_t y = int64_t{a.Y} - b.Y;
  return x * x + y * y;
}

// The regions by where their centres lie, so that neighbours are found without looking at all.
class RegionGrid {
 public:
  RegionGrid(std::span<BarRegion> regions, int width, int height)
      : columns_(width, CountMostCells(height)), rows_(height, CountMostCells(width)) {
    starts_.assign(size_t(columns_.Count) * rows_.Count + 1, 0);
    for (const BarRegion& region : regions) ++starts_[CellOf(region) + 1];
    for (size_t i = 1; i < starts_.size(); ++i) starts_[i] += starts_[i - 1];
    regions_.resize(regions.size());
    std::vector<int32_t> next(starts_.begin(), starts_.end() - 1);
    for (BarRegion& region : regions) regions_[next[CellOf(region)]++] = &region;
  }

  // Calls visit for the regions in all cells that come within the radius of a region's centre.
  template <typename Visit>
  void ForNeighbours(const BarRegion& region, double radius, Visit visit) const {
    auto [left, right] = columns_.GetRange(region.Centre.X, radius);
    auto [top, bottom] = rows_.GetRange(region.Centre.Y, radius);
    for (int row = top; row <= bottom; ++row) {
      const int32_t* starts = starts_.data() + size_t(row) * columns_.Count;
      for (int32_t i = starts[left]; i < starts[right + 1]; ++i) visit(*regions_[i]);
    }
  }

 private:
  static constexpr int kLeastCellSide = 16;

  // Along one side of a picture; the other one may leave room for more.
  static int CountMostCells(int other_side) {
    constexpr int kMostCells = 128;  // on both sides
    return kMostCells * kMostCells / std::min(other_side / kLeastCellSide + 1, kMostCells);
  }

  struct Axis {
    Axis(int length, int most_cells) {
      Count = std::min(length / kLeastCellSide + 1, most_cells);
      CellSize = std::max<float>(kLeastCellSide, static_cast<float>(length) / most_cells);
    }
    int CellOf(int position) const { return std::clamp(static_cast<int>(position / CellSize), 0, Count - 1); }
    std::pair<int, int> GetRange(int position, double radius) const {
      int reach = static_cast<int>(std::min<double>(radius / CellSize, Count)) + 1;
      int cell = CellOf(position);
      return {std::max(cell - reach, 0), std::min(cell + reach, Count - 1)};
    }

    float CellSize;
    int Count;
  };

  size_t CellOf(const BarRegion& region) const {
    return size_t(rows_.CellOf(region.Centre.Y)) * columns_.Count + columns_.CellOf(region.Centre.X);
  }

  Axis columns_;
  Axis rows_;
  std::vector<BarRegion*> regions_;  // cell after cell
  std::vector<int32_t> starts_;      // of the cells
};

// Whether the shorter region lies within the reach of the longer one's diagonals, like a dot within a letter.
bool IsNested(const BarRegion& a, const BarRegion& b, double shorter, double longer) {
  if (longer < 30 || longer - shorter < 5) return false;
  bool a_is_longer = a.Box.Length > b.Box.Length;
  const Quadrilateral& outer = a_is_longer ? a.Box.Corners : b.Box.Corners;
  const Quadrilateral& inner = a_is_longer ? b.Box.Corners : a.Box.Corners;
  auto within = [](Point point, Point start, Point end) {
    int64_t reach = SquaredDistance(start, end);
    return SquaredDistance(point, start) <= reach && SquaredDistance(point, end) <= reach;
  };
  return within(inner.TopLeft, outer.TopLeft, outer.BottomRight) &&
         within(inner.BottomRight, outer.TopLeft, outer.BottomRight) &&
         within(inner.TopRight, outer.TopRight, outer.BottomLeft) &&
         within(inner.BottomLeft, outer.TopRight, outer.BottomLeft);
}

// A dot or a block, whose direction means little.
bool IsSolidSquare(const BarRegion& region) {
  auto [shorter, longer] = std::minmax(region.Box.Width, region.Box.Length);
  return longer <= 1.2 * shorter && region.Dominance >= 0.4 && region.Fill >= 0.8;
}

// Grows one group after another.
class Grower {
 public:
  explicit Grower(const RegionGrid& grid) : grid_(grid) {}

  const std::vector<BarRegion*>& GrowFrom(BarRegion& seed) {
    members_.assign(1, &seed);
    seed.IsGrouped = true;
    mean_ = {seed.Angle, seed.Box.Length};
    sides_ = BoxSides(mean_.Angle);
    for (size_t i = 0; i < members_.size(); ++i) {
      BarRegion& member = *members_[i];
      member.Fit(sides_);
      grid_.ForNeighbours(member, 2 * member.Box.Length, [&](BarRegion& region) {
        if (!region.IsGrouped && Fits(region, member)) Join(region);
      });
    }
    return members_;
  }
  double Angle() const { return mean_.Angle; }

 private:
  void Join(BarRegion& region) {
    members_.push_back(&region);
    region.IsGrouped = true;
    mean_ = *Geometry::MergeAngles({region.Angle, region.Box.Length}, mean_, kPi);
    sides_ = BoxSides(mean_.Angle);
  }

  // Whether a region is the next bar beside a member.
  bool Fits(BarRegion& region, BarRegion& member) const {
    auto [shorter, longer] = std::minmax({region.Box.Length, member.Box.Length});
    if (SquaredDistance(member.Centre, region.Centre) > 4 * longer * longer || longer > kMaxLengthRatio * shorter) {
      return false;
    }
    if (Geometry::AngleBetween(mean_.Angle, region.Angle) > kAngleTolerance) {
      if (!IsSolidSquare(region)) return false;
      region.Angle = std::atan(std::tan(kPi / 2 - region.Angle));
    }
    if (region.Fill < 0.35 && member.Fill < 0.35 && longer > 1.25 * shorter) return false;

    // A tiny member says nothing about the direction beside a much longer bar.
    if (region.Box.Length > 2.5 * member.Box.Length && member.Box.Length < 6) {
      BoxSides sides(region.Angle);
      region.Fit(sides);
      member.Fit(sides);
    } else {
      region.Fit(sides_);
      member.Fit(sides_);
    }
    double reach = std::min(500.0, shorter);
    bool is_steep = std::abs(mean_.Angle) > kPi / 4;
    const Quadrilateral& a = region.Box.Corners;
    const Quadrilateral& b = member.Box.Corners;
    auto is_near = [&](Point corner, const Line& side) {
      return std::abs(Geometry::SignedDistanceToLine(corner, side)) <= 2 * reach;
    };
    bool may_lie_before = is_steep ? is_near(a.TopRight, member.Box.Left) : is_near(a.BottomRight, member.Box.Top);
    bool may_lie_behind = is_steep ? is_near(a.TopLeft, member.Box.Right) : is_near(a.TopRight, member.Box.Bottom);
    if ((!may_lie_before && !may_lie_behind) || IsNested(region, member, shorter, longer)) return false;
    if (is_steep) {
      return (may_lie_before && AreFacing(a.TopRight, a.BottomRight, b.TopLeft, b.BottomLeft, reach)) ||
             (may_lie_behind && AreFacing(a.TopLeft, a.BottomLeft, b.TopRight, b.BottomRight, reach));
    }
    return (may_lie_before && AreFacing(a.BottomLeft, a.BottomRight, b.TopLeft, b.TopRight, reach)) ||
           (may_lie_behind && AreFacing(a.TopLeft, a.TopRight, b.BottomLeft, b.BottomRight, reach));
  }

  // Whether two sides overlap along the bars and lie close together.
  static bool AreFacing(Point a, Point b, Point c, Point d, double reach) {
    if (!Geometry::SegmentsIntersect(a, b, c, d, 0)) return false;
    double gap = Geometry::SegmentDistance(a, b, c, d);
    return gap <= reach || (gap <= 2 * reach && reach < 25);
  }

  const RegionGrid& grid_;
  std::vector<BarRegion*> members_;
  Geometry::WeightedAngle mean_;  // of the members' bars
  BoxSides sides_{0};
};

}  // namespace

std::vector<BarGroup> GroupBars(std::span<BarRegion> regions, int width, int height) {
  RegionGrid grid(regions, width, height);
  Grower grower(grid);
  std::vector<BarGroup> groups;
  for (BarRegion& region : regions) {
    if (region.IsGrouped) continue;
    const std::vector<BarRegion*>& members = grower.GrowFrom(region);
    if (members.size() == 1 && region.BarCount == 1) continue;
    BarGroup& group = groups.emplace_back();
    group.Members = members;
    group.Angle = grower.Angle();
  }
  return groups;
}

}  // namespace tavix
