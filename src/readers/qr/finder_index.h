#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "imaging/vector2.h"

namespace tavix {

// Finds the patterns around a place without a look at all others: a sheet may hold thousands.
class FinderIndex {
 public:
  // `cell_side` is about the usual reach, in pixels.
  explicit FinderIndex(int cell_side) : cell_side_(cell_side) {}

  void Add(int finder, Vector2 center) { cells_[GetCell(ToCell(center.X), ToCell(center.Y))].push_back(finder); }

  // Calls visit(finder) for all that lie within `reach` along each axis, and for some that lie a little farther.
  template <typename Visit>
  void VisitAround(Vector2 place, double reach, Visit visit) const {
    for (int y = ToCell(place.Y - reach); y <= ToCell(place.Y + reach); ++y) {
      for (int x = ToCell(place.X - reach); x <= ToCell(place.X + reach); ++x) {
        const auto cell = cells_.find(GetCell(x, y));
        if (cell != cells_.end()) std::for_each(cell->second.begin(), cell->second.end(), visit);
      }
    }
  }

 private:
  int ToCell(double place) const { return static_cast<int>(std::floor(place / cell_side_)); }
  static int64_t GetCell(int x, int y) { return (int64_t{x} << 32) + y; }

  int cell_side_;
  std::unordered_map<int64_t, std::vector<int>> cells_;
};

}  // namespace tavix
