#include "readers/matrix/blur_kernel.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace tavix {
namespace {

constexpr int kFine = 12;  // steps a module, in which the disk is drawn
static_assert(kFine % (2 * kSampleSide) == 0);

// The disk as sums over the rectangles from its top left corner on.
class DiskSums {
 public:
  explicit DiskSums(float radius) : sums_((kSide + 1) * (kSide + 1)) {
    constexpr float kSoftness = 0.35f;  // modules: the edge is softened by the pixels, and by the printer
    for (int y = 0; y < kSide; ++y) {
      float row = 0;
      for (int x = 0; x < kSide; ++x) {
        const float right = static_cast<float>(x - kSide / 2) / kFine;
        const float below = static_cast<float>(y - kSide / 2) / kFine;
        const float distance = std::sqrt(right * right + below * below);
        row += std::clamp((radius - distance) / kSoftness + 0.5f, 0.0f, 1.0f);
        sums_[(y + 1) * (kSide + 1) + x + 1] = At(x + 1, y) + row;
      }
    }
  }

  // The share of the disk that lies on a module; its top left corner is given in fine steps from the disk's middle.
  float ShareOf(int left, int top) const {
    auto find = [&](int place) { return std::clamp(place + kSide / 2, 0, kSide); };
    const int first = find(left), end = find(left + kFine), upper = find(top), lower = find(top + kFine);
    return (At(end, lower) - At(first, lower) - At(end, upper) + At(first, upper)) / sums_.back();
  }

 private:
  static constexpr int kSide = 2 * (kBlurReach + 1) * kFine;

  float At(int x, int y) const { return sums_[y * (kSide + 1) + x]; }

  std::vector<float> sums_;
};

}  // namespace

BlurKernel::BlurKernel(float radius) {
  const DiskSums disk(radius);
  for (int sample = 0; sample < kModuleSamples; ++sample) {
    // From the sample to the top left corner of its own module.
    const int left = -(2 * (sample % kSampleSide) + 1) * kFine / (2 * kSampleSide);
    const int top = -(2 * (sample / kSampleSide) + 1) * kFine / (2 * kSampleSide);
    for (int i = 0; i < kBlurSide * kBlurSide; ++i) {
      const int x = left + (i % kBlurSide - kBlurReach) * kFine;
      const int y = top + (i / kBlurSide - kBlurReach) * kFine;
      Shares[sample][i] = disk.ShareOf(x, y);
      GrowthAcross[sample][i] = (disk.ShareOf(x - 1, y) - disk.ShareOf(x + 1, y)) * kFine / 2;
      GrowthDown[sample][i] = (disk.ShareOf(x, y - 1) - disk.ShareOf(x, y + 1)) * kFine / 2;
    }
  }
}

void SpreadModules(const FloatImage& modules, const BlurShares& shares, FloatImage& sums) {
  const int count = modules.Width - 2 * kBlurReach;
  for (int y = kBlurReach; y < modules.Height - kBlurReach; ++y) {
    float* __restrict to = sums.Row(y) + kBlurReach;
    std::fill_n(to, count, 0.0f);
    for (int i = 0; i < kBlurSide * kBlurSide; ++i) {
      const float share = shares[i];
      if (share == 0) continue;
      const float* from = modules.Row(y + i / kBlurSide - kBlurReach) + i % kBlurSide;
      for (int x = 0; x < count; ++x) to[x] += share * from[x];
    }
  }
}

}  // namespace tavix
