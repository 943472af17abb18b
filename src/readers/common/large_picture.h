#pragma once

#include <algorithm>
#include <cstdint>

#include "imaging/gray_image.h"

namespace tavix {

// In a large picture it would take too long to look at all pixels again and again, which now and then finds one more
// symbol.
inline bool IsLargePicture(const GrayImage& picture) {
  constexpr int64_t kLargePicture = 4'000'000;  // pixels; a page at 200 dots an inch has fewer
  return int64_t{picture.Width} * picture.Height > kLargePicture;
}

// Every so many rows of an image tell how its gray values are distributed. In a large picture that is enough.
inline int GetSampleStep(const GrayImage& image, const GrayImage& picture) {
  constexpr int kEnoughPixels = 60'000;  // some 200 for each gray value
  constexpr int64_t kGreatestStep = 8;   // rows: all but the lowest label shows in several
  if (!IsLargePicture(picture)) return 1;
  return static_cast<int>(std::clamp<int64_t>(int64_t{image.Width} * image.Height / kEnoughPixels, 1, kGreatestStep));
}

}  // namespace tavix
