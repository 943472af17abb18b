#pragma once

#include <algorithm>
#include <cstdint>

#include "imaging/gray_image.h"

namespace tavix {

// In a large picture it would take too long to look at all pixels again and again, which now and then finds one more
// symbol.
inline bool IsLargePicture(const GrayImage& picture) {
  constexpr int64_t kLargePicture = 4'000'000;
  return int64_t{picture.Width} * picture.Height > kLargePicture;
}

// Every so many rows of an image tell how its gray values are distributed. In a large picture that is enough.
inline int GetSampleStep(const GrayImage& image, const GrayImage& picture) {
  constexpr int kEnoughPixels = 60'000;
  constexpr int64_t kGreatestStep = 8;
  if (!IsLargePicture(picture)) return 1;
  return static_cast<int>(std::clamp<int64_t>(int64_t{image.Width} * image.Height / kEnoughPixels, 1, kGreatestStep));
}

}  // namespace tavix
