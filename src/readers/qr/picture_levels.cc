#include "readers/qr/picture_levels.h"

#include <algorithm>

#include "imaging/gray_image_ops.h"

namespace tavix {

PictureLevels::PictureLevels(const GrayImage& picture) : picture_(picture) {
  constexpr int kLeastSide = 40;
  for (;;) {
    const GrayImage& last = Get(Count() - 1);
    if (std::min(last.Width, last.Height) < 2 * kLeastSide) return;
    smaller_.push_back(GrayImageOps::Halve(last));
  }
}

int PictureLevels::FindLevel(double module_size) const {
  constexpr double kGoodSize = 3;
  int level = 0;
  for (; level + 1 < Count() && module_size / 2 >= kGoodSize; ++level) module_size /= 2;
  return level;
}

}  // namespace tavix
