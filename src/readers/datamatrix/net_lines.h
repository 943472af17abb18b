#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

#include "imaging/gray_image.h"
#include "imaging/vector2.h"

namespace tavix {

// Lines of squared paper, tables and tiles, which go on beyond the single edges that are seen of them.
class NetLines {
 public:
  explicit NetLines(const GrayImage& picture)
      : columns_(picture.Width / kCell + 1), cells_(size_t{1} * columns_ * (picture.Height / kCell + 1)) {}

  // `way` leads from the start of a line to its end, both in the picture.
  void Add(Vector2 start, Vector2 way) {
    const int steps = static_cast<int>(Length(way) / kCell) + 1;
    for (int i = 0; i <= steps; ++i) cells_[FindCell(start + 1.0 * i / steps * way)] = true;
  }

  bool Cover(Vector2 place) const { return cells_[FindCell(place)]; }

 private:
  static constexpr int kCell = 4;  // pixels

  size_t FindCell(Vector2 place) const {
    const size_t cell = static_cast<size_t>(std::max(0.0, place.Y) / kCell) * columns_ +
                        static_cast<size_t>(std::max(0.0, place.X) / kCell);
    return std::min(cell, cells_.size() - 1);
  }

  int columns_;
  std::vector<bool> cells_;
};

}  // namespace tavix
