#pragma once

#include <cstdint>
#include <cstring>

#include "imaging/gray_histogram.h"

namespace tavix {

// Counts gray values row by row, for passes that have the row in cache anyway. Eight tables in turn: neighbouring
// pixels are often equal, and adding to the same counter again has to wait for the addition before.
class GrayCounter {
 public:
  void Add(const uint8_t* pixels, int count) {
    int i = 0;
    for (; i + 8 <= count; i += 8) {
      uint64_t eight;
      std::memcpy(&eight, pixels + i, 8);
      for (int table = 0; table < 8; ++table) ++tables_[table][(eight >> (8 * table)) & 255];
    }
    for (; i < count; ++i) ++tables_[0][pixels[i]];
  }

  GrayHistogram Total() const {
    GrayHistogram total{};
    for (const GrayHistogram& table : tables_) {
      for (int value = 0; value < 256; ++value) total[value] += table[value];
    }
    return total;
  }

 private:
  std::array<GrayHistogram, 8> tables_{};
};

}  // namespace tavix
