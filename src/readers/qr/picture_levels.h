#pragma once

#include <vector>

#include "imaging/gray_image.h"

namespace tavix {

// A picture and its copies of half the size, a quarter and so on. Large modules are found and read where they are
// small: there noise is averaged out, and each costs no more than any other.
class PictureLevels {
 public:
  // Keeps a reference to the picture.
  explicit PictureLevels(const GrayImage& picture);

  int Count() const { return static_cast<int>(smaller_.size()) + 1; }
  // Level 0 is the picture itself; each pixel of a level is the mean of 4 of the level before.
  const GrayImage& Get(int level) const { return level == 0 ? picture_ : smaller_[level - 1]; }
  // The smallest copy that shows modules of this size, in pixels of the picture, well.
  int FindLevel(double module_size) const;

 private:
  const GrayImage& picture_;
  std::vector<GrayImage> smaller_;
};

}  // namespace tavix
