#include "imaging/region_grower.h"

#include <algorithm>

namespace tavix::RegionGrower {

int Grow(Raster<uint8_t>& mask, std::span<const Point> seeds, Neighbours neighbours, std::vector<Point>* region,
         size_t limit) {
  int reached = 0;
  std::vector<Point> wave(seeds.begin(), seeds.end());
  std::vector<Point> next;
  auto visit = [&](int x, int y) {
    uint8_t& pixel = mask.Row(y)[x];
    if (pixel != 0) return;
    pixel = 1;
    next.push_back({x, y});
  };

  while (!wave.empty()) {
    reached += static_cast<int>(wave.size());
    if (region && region->size() <= limit) region->insert(region->end(), wave.begin(), wave.end());
    next.clear();
    for (auto [x, y] : wave) {
      for (int row = std::max(y - 1, 0); row <= std::min(y + 1, mask.Height - 1); ++row) {
        int reach = neighbours == Neighbours::Eight || row == y ? 1 : 0;
        int last = std::min(x + reach, mask.Width - 1);
        for (int column = std::max(x - reach, 0); column <= last; ++column) visit(column, row);
      }
    }
    wave.swap(next);
  }
  return reached;
}

}  // namespace tavix::RegionGrower
