#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace tavix {

// How many pixels have each gray value.
using GrayHistogram = std::array<int32_t, 256>;

// Counts `height` rows of `width` pixels that start `row_step` bytes apart.
GrayHistogram CountGrays(const uint8_t* pixels, int width, int height, ptrdiff_t row_step);

// Where Otsu's method splits a histogram of any length into a dark and a light class, so that the variance between them
// is largest: the last dark bin, of equal splits the first. Nothing when fewer than two bins hold anything.
// `more_last` counts further values in the last bin, which a caller need not visit.
std::optional<int> FindSplit(std::span<const int32_t> histogram, int64_t more_last = 0);

// The threshold that parts dark from light best: a value below it is dark. 2 when there are fewer than two values to
// part. `more_white` counts further pixels of value 255, which a caller need not visit.
int GetSplitThreshold(const GrayHistogram& histogram, int64_t more_white = 0);

// The same threshold moved up to the middle between itself and the darkest light value that occurs.
// 0 when no pixel is light: all are 0, all are 1, or there are none.
int GetMiddleThreshold(const GrayHistogram& histogram);

}  // namespace tavix
