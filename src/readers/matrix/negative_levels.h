#pragma once

#include "imaging/gray_image_ops.h"
#include "imaging/image_pyramid.h"

namespace tavix {

// The negatives of a picture and its smaller copies, for what is read as dark on light paper, one at a time: of a giant
// picture there is room for no more.
class NegativeLevels {
 public:
  // Keeps a reference.
  explicit NegativeLevels(const ImagePyramid& levels) : levels_(levels) {}

  // Valid until another level is asked for.
  const GrayImage& Get(int level) {
    if (level != level_) {
      negative_ = {};
      negative_ = GrayImageOps::Invert(levels_.Get(level));
      level_ = level;
    }
    return negative_;
  }

 private:
  const ImagePyramid& levels_;
  GrayImage negative_;
  int level_ = -1;  // of the negative; none at first
};

}  // namespace tavix
