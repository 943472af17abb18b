#pragma once

#include <array>
#include <cmath>

#include "imaging/gray_sampler.h"

namespace tavix {

// Gray values on a logarithmic scale from 0 to 255. Shadows there take as much from ink as from paper, so that a line
// has the same contrast on both sides of a shadow's edge.
inline const std::array<float, 256> kEvenGrays = [] {
  constexpr double kNoise = 10;  // gray levels: differences below that should not grow
  std::array<float, 256> curve;
  for (int gray = 0; gray < 256; ++gray) {
    curve[gray] = static_cast<float>(255 * std::log(gray / kNoise + 1) / std::log(255 / kNoise + 1));
  }
  return curve;
}();

inline float SampleEvenGray(const GrayImage& image, Vector2 place) {
  return kEvenGrays[static_cast<uint8_t>(SampleGray(image, place) + 0.5f)];
}

}  // namespace tavix
