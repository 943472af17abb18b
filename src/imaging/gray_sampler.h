#pragma once

#include <cstddef>

#include "imaging/gray_image.h"
#include "imaging/vector2.h"

namespace tavix {

// The gray value at a place between the pixels, bilinear. What lies outside the image is white; so is a place that is
// no number.
inline float SampleGray(const GrayImage& image, Vector2 place) {
  const float x = static_cast<float>(place.X) - 0.5f;
  const float y = static_cast<float>(place.Y) - 0.5f;
  if (!(x > -1 && y > -1 && x < static_cast<float>(image.Width) && y < static_cast<float>(image.Height))) return 255;
  const int column = static_cast<int>(x + 1) - 1;
  const int row = static_cast<int>(y + 1) - 1;
  const float right = x - static_cast<float>(column);
  const float below = y - static_cast<float>(row);

  float upper_left, upper_right, lower_left, lower_right;
  if (column >= 0 && row >= 0 && column < image.Width - 1 && row < image.Height - 1) {
    const uint8_t* pixel = image.Row(row) + column;
    upper_left = pixel[0];
    upper_right = pixel[1];
    lower_left = pixel[image.Width];
    lower_right = pixel[image.Width + ptrdiff_t{1}];
  } else {
    upper_left = image.GetPixelOrWhite(column, row);
    upper_right = image.GetPixelOrWhite(column + 1, row);
    lower_left = image.GetPixelOrWhite(column, row + 1);
    lower_right = image.GetPixelOrWhite(column + 1, row + 1);
  }
  const float upper = upper_left + right * (upper_right - upper_left);
  const float lower = lower_left + right * (lower_right - lower_left);
  return upper + below * (lower - upper);
}

}  // namespace tavix
