#include "imaging/window_sums.h"

namespace tavix {

WindowCounts::WindowCounts(int width, int height, int radius)
    : height_(height), radius_(std::min(radius, std::max(width, height))), columns_(width), counts_(width) {
  for (int x = 0; x < width; ++x) {
    columns_[x] = static_cast<float>(std::min(x + radius_ + 1, width) - std::max(x - radius_, 0));
  }
}

const float* WindowCounts::OfRow(int y) {
  int rows = std::min(y + radius_ + 1, height_) - std::max(y - radius_, 0);
  if (rows != rows_) {
    rows_ = rows;
    for (size_t x = 0; x < counts_.size(); ++x) counts_[x] = columns_[x] * static_cast<float>(rows);
  }
  return counts_.data();
}

}  // namespace tavix
