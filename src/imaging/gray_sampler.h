#pragma once

#include <cstdint>

#include "imaging/gray_image.h"
#include "imaging/vector2.h"

namespace tavix {

// SampleGray for places that are not between the middles of four pixels, counted from the middle of the first one.
float SampleGrayAtMargin(const GrayImage& image, float x, float y);

// The gray value at a place between the pixels, bilinear. What lies outside the image is white; so is a place that is
// no number.
inline float SampleGray(const GrayImage& image, Vector2 place) {
  const float x = static_cast<float>(place.X) - 0.5f;
  const float y = static_cast<float>(place.Y) - 0.5f;
  if (!(x >= 0 && y >= 0 && x < static_cast<float>(image.Width - 1) && y < static_cast<float>(image.Height - 1))) {
    return SampleGrayAtMargin(image, x, y);
  }
  const int column = static_cast<int>(x);
  const int row = static_cast<int>(y);
  const float right = x - static_cast<float>(column);
  const float below = y - static_cast<float>(row);
  const uint8_t* pixel = image.Row(row) + column;
  const uint8_t* under = pixel + image.Width;
  const float upper = pixel[0] + right * static_cast<float>(pixel[1] - pixel[0]);
  const float lower = under[0] + right * static_cast<float>(under[1] - under[0]);
  return upper + below * (lower - upper);
}

}  // namespace tavix
