/*
 * Blends the four pixels around a place at or beyond the image's edge, with white for missing
 * ones.
 */
#include "imaging/gray_sampler.h"

namespace tavix {

float SampleGrayAtMargin(const GrayImage& image, float x, float y) {
  if (!(x > -1 && y > -1 && x < static_cast<float>(image.Width) && y < static_cast<float>(image.Height))) return 255;
  // The cast cuts towards 0, so 1 is added first to keep the value positive: -0.5 gives column -1,
  // where a plain cast would give 0.
  const int column = static_cast<int>(x + 1) - 1;
  const int row = static_cast<int>(y + 1) - 1;
  const float right = x - static_cast<float>(column);
  const float below = y - static_cast<float>(row);
  const float upper_left = image.GetPixelOrWhite(column, row);
  const float lower_left = image.GetPixelOrWhite(column, row + 1);
  const float upper = upper_left + right * (image.GetPixelOrWhite(column + 1, row) - upper_left);
  const float lower = lower_left + right * (image.GetPixelOrWhite(column + 1, row + 1) - lower_left);
  return upper + below * (lower - upper);
}

}  // namespace tavix
