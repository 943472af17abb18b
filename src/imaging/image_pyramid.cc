/*
 * Makes reduced copies on demand: Get halves the level before, recursively down to the picture
 * itself, and GetDark builds on Get; both keep what they made.
 */
#include "imaging/image_pyramid.h"

#include <algorithm>
#include <cmath>

#include "imaging/gray_image_ops.h"

namespace tavix {

ImagePyramid::ImagePyramid(const GrayImage& picture) : picture_(picture) {
  constexpr int kLeastSide = 40;
  // A shorter side of 200 gives levels of 200, 100 and 50, so a count of 3.
  for (int side = std::min(picture.Width, picture.Height); side >= 2 * kLeastSide; side /= 2) ++count_;
}

const GrayImage& ImagePyramid::Get(int level) const {
  if (level == 0) return picture_;
  auto known = smaller_.find(level);
  if (known == smaller_.end()) known = smaller_.emplace(level, GrayImageOps::Halve(Get(level - 1))).first;
  return known->second;
}

const DarkPixels& ImagePyramid::GetDark(int level) const {
  auto known = dark_.find(level);
  if (known == dark_.end()) known = dark_.emplace(level, DarkPixels(Get(level))).first;
  return known->second;
}

int ImagePyramid::FindLevel(double module_size) const {
  constexpr double kGoodSize = 3;
  int level = 0;
  // Modules of 10 pixels give level 1, where they measure 5; at level 2 they would have only 2.5.
  for (; level + 1 < Count() && module_size / 2 >= kGoodSize; ++level) module_size /= 2;
  return level;
}

Rectangle ImagePyramid::ScaleRectangle(const Rectangle& rectangle, int scale) {
  // A side of 10 at scale 4 becomes 2 + 1, as nearbyint by default rounds 2.5 to the even number.
  auto scale_side = [&](int side) { return static_cast<int>(std::nearbyint(static_cast<double>(side) / scale)) + 1; };
  return {rectangle.X / scale, rectangle.Y / scale, scale_side(rectangle.Width), scale_side(rectangle.Height)};
}

}  // namespace tavix
