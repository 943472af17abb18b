#include "readers/pdf417/row_addresses.h"

#include <algorithm>
#include <cmath>

namespace tavix {

RowAddressWidths::RowAddressWidths() {
  for (int row = 0; row < kRowAddressCount; ++row) {
    for (int pair = 0; pair < kPairs; ++pair) {
      const uint32_t widths = kSideRowAddresses[row] >> 4 * (kPairs - 1 - pair);
      const int modules = static_cast<int>((widths & 15) + (widths >> 4 & 15));
      for (int length = kShortest; length <= kLongest; ++length) {
        const double module = static_cast<double>(length) / kModules;
        const double tolerance = 0.3 * module + 0.6;
        const int least = static_cast<int>(std::ceil(modules * module - tolerance));
        const int most = std::min(static_cast<int>(modules * module + tolerance), kLongest);
        for (int distance = least; distance <= most; ++distance) {
          addresses_[length - kShortest][pair][distance] |= RowAddresses{1} << row;
        }
      }
    }
  }
}

}  // namespace tavix
