#include "imaging/image_pyramid.h"

#include <cmath>

#include "imaging/gray_image_ops.h"

namespace tavix {

const GrayImage& ImagePyramid::GetLevel(int scale) {
  if (scale == 1) return source_;
  auto [level, missing] = reduced_.try_emplace(scale);
  if (missing) level->second = GrayImageOps::DownsampleBlockMean(source_, scale);
  return level->second;
}

Rectangle ImagePyramid::ScaleRectangle(const Rectangle& rectangle, int scale) {
  auto scale_side = [&](int side) { return static_cast<int>(std::nearbyint(static_cast<double>(side) / scale)) + 1; };
  return {rectangle.X / scale, rectangle.Y / scale, scale_side(rectangle.Width), scale_side(rectangle.Height)};
}

}  // namespace tavix
