#include "readers/common/scan_line_aligner.h"

#include <algorithm>
#include <cstdlib>

namespace tavix {

bool RunsDiffer(std::span<const int32_t> runs, std::span<const int32_t> neighbor) {
  int64_t difference = 0;
  int64_t end = 0;
  size_t next = 0;             // of the neighbour's runs
  int64_t neighbor_start = 0;  // where that one begins
  for (int32_t width : runs) {
    end += width;
    if (next == neighbor.size()) continue;

    // Passes over the neighbour's runs that lie beside this one, mostly or wholly, and keeps the most similar.
    int64_t smallest = width;
    bool found = false;
    while (next < neighbor.size()) {
      int64_t neighbor_end = neighbor_start + neighbor[next];
      if (end - neighbor_start <= neighbor_end - end) break;
      int64_t gap = std::abs(int64_t{neighbor[next]} - width);
      smallest = found ? std::min(smallest, gap) : gap;
      found = true;
      ++next;
      neighbor_start = neighbor_end;
    }
    difference += smallest;
  }
  return static_cast<double>(difference) > 0.14 * static_cast<double>(end);
}

}  // namespace tavix
