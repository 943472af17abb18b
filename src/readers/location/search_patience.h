#pragma once

#include <cstdint>

#include "imaging/gray_image.h"

namespace tavix {

// How much may be looked at in vain, at places where no symbol can be read. Tiles, nets and fences look like barcodes
// by the hundred. Each symbol that is read makes it worth going on.
class SearchPatience {
 public:
  explicit SearchPatience(const GrayImage& picture) : most_(kLeast + int64_t{picture.Width} * picture.Height / 2) {}

  // Pixels; one that is looked at again counts again.
  void Spend(int64_t pixels) { spent_ += pixels; }
  void Renew() { spent_ = 0; }
  // From here on only what looks like a barcode at first glance is worth an attempt.
  bool IsShort() const { return spent_ >= most_ / 4; }
  bool IsLost() const { return spent_ >= most_; }

 private:
  static constexpr int64_t kLeast = 2'500'000;  // even a small picture may hold dozens of things beside a symbol

  int64_t most_;
  int64_t spent_ = 0;
};

}  // namespace tavix
