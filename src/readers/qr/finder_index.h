#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <unordered_map>
#include <vector>

#include "imaging/vector2.h"

namespace tavix {

// Finds the patterns around a place without a look at all others: a sheet may hold thousands.
class FinderIndex {
 public:
  // `cell_side` is about the usual reach, in pixels.
  explicit FinderIndex(int cell_side) : cell_side_(cell_side) {}

  void Add(int finder, Vector2 center) {
    const int x = ToCell(center.X);
    const int y = ToCell(center.Y);
    left_ = std::min(left_, x);
    right_ = std::max(right_, x);
    top_ = std::min(top_, y);
    bottom_ = std::max(bottom_, y);
    cells_[GetCell(x, y)].push_back(finder);
  }

  // Calls visit(finder) for all that lie within `reach` along each axis, and for some that lie a little farther.
  template <typename Visit>
  void VisitAround(Vector2 place, double reach, Visit visit) const {
    // Not beyond the outermost ones: in a low picture most of what a long reach covers is empty.
    const int right = std::min(ToCell(place.X + reach), right_);
    const int bottom = std::min(ToCell(place.Y + reach), bottom_);
    for (int y = std::max(ToCell(place.Y - reach), top_); y <= bottom; ++y) {
      for (int x = std::max(ToCell(place.X - reach), left_); x <= right; ++x) {
        const auto cell = cells_.find(GetCell(x, y));
        if (cell != cells_.end()) std::for_each(cell->second.begin(), cell->second.end(), visit);
      }
    }
  }

 private:
  int ToCell(double place) const { return static_cast<int>(std::floor(place / cell_side_)); }
  static int64_t GetCell(int x, int y) { return (int64_t{x} << 32) + y; }

  int cell_side_;
  // The cells of the outermost patterns.
  int left_ = std::numeric_limits<int>::max();
  int right_ = std::numeric_limits<int>::min();
  int top_ = std::numeric_limits<int>::max();
  int bottom_ = std::numeric_limits<int>::min();
  std::unordered_map<int64_t, std::vector<int>> cells_;
};

}  // namespace tavix
