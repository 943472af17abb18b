#pragma once

#include <map>

#include "imaging/gray_image_ops.h"
#include "imaging/image_pyramid.h"

namespace tavix {

// The negatives of a picture and its smaller copies, for what is read as dark on light paper. Each takes as much memory
// as the copy itself, so it is made when first asked for, once.
class NegativeLevels {
 public:
  // Keeps a reference.
  explicit NegativeLevels(const ImagePyramid& levels) : levels_(levels) {}

  const GrayImage& Get(int level) {
    GrayImage& negative = negatives_[level];
    if (negative.IsEmpty()) negative = GrayImageOps::Invert(levels_.Get(level));
    return negative;
  }

 private:
  const ImagePyramid& levels_;
  std::map<int, GrayImage> negatives_;  // entries of a map stay where they are
};

}  // namespace tavix
