#pragma once

#include <array>
#include <cstdint>

#include "readers/pdf417/guard_marks.h"
#include "symbology/micro_pdf417_tables.h"

namespace tavix {

// The row addresses that may stand at a place, a bit each.
using RowAddresses = uint64_t;

// Also those of the next two rows: symbols have rows that are hardly higher than the way from one line that is looked
// at to the next. `step` is 1 for the rows below, -1 for those above.
constexpr RowAddresses AddNextAddresses(RowAddresses addresses, int step) {
  constexpr RowAddresses kAll = (RowAddresses{1} << kRowAddressCount) - 1;
  for (int row = 0; row < 2; ++row) {
    addresses |= step > 0 ? addresses << 1 | addresses >> (kRowAddressCount - 1)
                          : addresses >> 1 | addresses << (kRowAddressCount - 1);
    addresses &= kAll;
  }
  return addresses;
}

// Tells row addresses by the distances between edges of the same kind, which don't change when all bars are too wide.
class RowAddressWidths {
 public:
  static constexpr int kElements = 6;
  static constexpr int kModules = 10;

  RowAddressWidths();

  // `edge_at(i)` tells where an edge is, from 0 to kElements.
  template <typename EdgeAt>
  RowAddresses Find(EdgeAt edge_at) const {
    const int length = edge_at(kElements) - edge_at(0);
    RowAddresses addresses = length < kShortest || length > kLongest ? 0 : ~RowAddresses{0};
    for (int pair = 0; pair < kPairs && addresses != 0; ++pair) {
      addresses &= addresses_[length - kShortest][pair][edge_at(pair + 2) - edge_at(pair)];
    }
    return addresses;
  }

 private:
  static constexpr int kPairs = kElements - 1;
  static constexpr int kShortest = static_cast<int>(kLeastAddressModule * kModules);
  static constexpr int kLongest = static_cast<int>(kMostModule * kModules) + 1;

  // By length, by the first one of two edges, and by the distance between them.
  std::array<std::array<std::array<RowAddresses, kLongest + 1>, kPairs>, kLongest - kShortest + 1> addresses_{};
};

}  // namespace tavix
