#pragma once

#include <array>
#include <cmath>
#include <cstdint>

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

// SampleGray on that scale. A search does little else, so that all but the margin of the picture has a faster way.
inline float SampleEvenGray(const GrayImage& image, Vector2 place) {
  const double x = place.X - 0.5;
  const double y = place.Y - 0.5;
  if (!(x >= 0 && y >= 0 && x < image.Width - 1 && y < image.Height - 1)) {
    return kEvenGrays[static_cast<uint8_t>(SampleGray(image, place) + 0.5f)];
  }
  constexpr int kOne = 256;
  const int column = static_cast<int>(x);
  const int row = static_cast<int>(y);
  const int right = static_cast<int>(kOne * (x - column));
  const int below = static_cast<int>(kOne * (y - row));
  const uint8_t* pixel = image.Row(row) + column;
  const uint8_t* under = pixel + image.Width;
  const int upper = kOne * pixel[0] + right * (pixel[1] - pixel[0]);
  const int lower = kOne * under[0] + right * (under[1] - under[0]);
  return kEvenGrays[(kOne * upper + below * (lower - upper) + kOne * kOne / 2) / (kOne * kOne)];
}

}  // namespace tavix
