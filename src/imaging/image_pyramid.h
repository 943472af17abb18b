#pragma once

#include <map>

#include "base/rectangle.h"
#include "imaging/gray_image.h"

namespace tavix {

// An image and its reduced copies, each made when first asked for.
class ImagePyramid {
 public:
  // Keeps a reference to the source.
  explicit ImagePyramid(const GrayImage& source) : source_(source) {}

  // The source reduced by a whole factor, 1 or more: one pixel for the mean of each block.
  const GrayImage& GetLevel(int scale);
  // Where a rectangle of the source lies in a level. One pixel wider and higher, so that nothing is cut off.
  static Rectangle ScaleRectangle(const Rectangle& rectangle, int scale);

 private:
  const GrayImage& source_;
  std::map<int, GrayImage> reduced_;
};

}  // namespace tavix
