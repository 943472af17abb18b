#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "base/point.h"
#include "imaging/point_bounds.h"

namespace tavix {

// The corners of figures, and which of them lie around a place: told without a look at all others, since a picture may
// hold thousands of symbols.
class PlaceIndex {
 public:
  // The figures are numbered from 0 on. Each has at least one corner.
  void Add(std::vector<Point> corners);
  const std::vector<Point>& GetCorners(size_t figure) const { return figures_[figure]; }

  // The first figure that was added around a point.
  std::optional<size_t> FindAround(Point point) const;

  // Calls visit(figure) for all figures whose bounds hold a point, and for some that lie near.
  template <typename Visit>
  void VisitAround(Point point, Visit visit) const {
    VisitLarger(PointBounds(std::span(&point, 1)), visit);
  }

  // For each figure, calls visit(figure, other) for all others whose bounds touch its own, and for some that lie near.
  // Each two meet once or several times, in any order.
  template <typename Visit>
  void VisitNeighbors(Visit visit) const {
    for (size_t figure = 0; figure < figures_.size(); ++figure) {
      VisitLarger(PointBounds(figures_[figure]), [&](size_t other) {
        if (other != figure) visit(figure, other);
      });
    }
  }

 private:
  // There is a grid for each size of figures, with cells a little wider than these, so that none touches more than
  // four. Each grid has cells twice as wide as the one before.
  static int GetLevel(const PointBounds& bounds);

  template <typename Visit>
  static void VisitCells(const PointBounds& bounds, int level, Visit visit) {
    for (int64_t y = int64_t{bounds.Top.Y} >> level; y <= int64_t{bounds.Bottom.Y} >> level; ++y) {
      for (int64_t x = int64_t{bounds.Left.X} >> level; x <= int64_t{bounds.Right.X} >> level; ++x) {
        // Cells far apart may share a number, which costs but a few visits.
        constexpr uint64_t kMask = (1u << 29) - 1;
        const uint64_t row = static_cast<uint64_t>(y) & kMask;
        visit((static_cast<uint64_t>(level) << 58) + (row << 29) + (static_cast<uint64_t>(x) & kMask));
      }
    }
  }

  // Calls visit(figure) for those near the bounds that are of their size or larger.
  template <typename Visit>
  void VisitLarger(const PointBounds& bounds, Visit visit) const {
    const int least = GetLevel(bounds);
    for (uint64_t levels = levels_ >> least << least; levels != 0; levels &= levels - 1) {
      VisitCells(bounds, std::countr_zero(levels), [&](uint64_t cell) {
        const auto known = cells_.find(cell);
        if (known == cells_.end()) return;
        for (size_t figure : known->second) visit(figure);
      });
    }
  }

  std::vector<std::vector<Point>> figures_;
  std::unordered_map<uint64_t, std::vector<size_t>> cells_;
  uint64_t levels_ = 0;  // a bit for each grid that holds a figure
};

}  // namespace tavix
