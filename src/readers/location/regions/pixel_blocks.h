#pragma once

#include <cstdint>
#include <cstdlib>

namespace tavix {

// Pictures are searched for bars in blocks of this many pixels.
constexpr int kBlock = 16;

// How much a block of a row differs from another one.
inline int AddChanges(const uint8_t* a, const uint8_t* b) {
  int sum = 0;
  for (int i = 0; i < kBlock; ++i) sum += std::abs(a[i] - b[i]);
  return sum;
}

}  // namespace tavix
