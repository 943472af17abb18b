#include "readers/qr/picture_levels.h"

#include <algorithm>

namespace tavix {
namespace {

GrayImage Halve(const GrayImage& image) {
  GrayImage half(image.Width / 2, image.Height / 2, kUnfilled);
  for (int y = 0; y < half.Height; ++y) {
    const uint8_t* __restrict upper = image.Row(2 * y);
    const uint8_t* __restrict lower = image.Row(2 * y + 1);
    uint8_t* __restrict row = half.Row(y);
    for (int x = 0; x < half.Width; ++x) {
      row[x] = static_cast<uint8_t>((upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1] + 2) / 4);
    }
  }
  return half;
}

}  // namespace

PictureLevels::PictureLevels(const GrayImage& picture) : picture_(picture) {
  constexpr int kLeastSide = 40;
  for (;;) {
    const GrayImage& last = Get(Count() - 1);
    if (std::min(last.Width, last.Height) < 2 * kLeastSide) return;
    smaller_.push_back(Halve(last));
  }
}

int PictureLevels::FindLevel(double module_size) const {
  constexpr double kGoodSize = 3;
  int level = 0;
  for (; level + 1 < Count() && module_size / 2 >= kGoodSize; ++level) module_size /= 2;
  return level;
}

}  // namespace tavix
