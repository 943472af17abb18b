#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace tavix {

// How many pixels have each gray value.
using GrayHistogram = std::array<int32_t, 256>;

// Counts `height` rows of `width` pixels that start `row_step` bytes apart.
GrayHistogram CountGrays(const uint8_t* pixels, int width, int height, ptrdiff_t row_step);

// The threshold that parts dark from light best (largest variance between the two classes, the first of equal ones):
// a value below it is dark. 2 when there are fewer than two values to part.
// `more_white` counts further pixels of value 255, which a caller need not visit.
int GetSplitThreshold(const GrayHistogram& histogram, int64_t more_white = 0);

// The same threshold moved up to the middle between itself and the darkest light value that occurs.
// 0 when no pixel is light: all are 0, all are 1, or there are none.
int GetMiddleThreshold(const GrayHistogram& histogram);

}  // namespace tavix
