#include "readers/location/bar_angle.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

namespace tavix {
namespace {

constexpr double kGreatestSlope = 0.27;  // 15 degrees
constexpr int kMaxShift = 24;            // in pixels, from one end of the bars to the other
constexpr int kMaxBands = 16;

// A box as a stack of bands, each the sum of some rows. Moved against each other, they show the bars at other angles.
class BandStack {
 public:
  BandStack(const BoxSampler& sampler, int margin) : width_(sampler.Width()), margin_(margin) {
    int count = std::min(sampler.Height(), kMaxBands);
    int full_width = width_ + 2 * margin;
    std::vector<uint8_t> row(full_width);
    bands_.assign(count, std::vector<float>(full_width));
    for (int y = 0; y < sampler.Height(); ++y) {
      sampler.ReadRow(y, -margin, full_width, row.data());
      std::vector<float>& band = bands_[int64_t{y} * count / sampler.Height()];
      for (int x = 0; x < full_width; ++x) band[x] += row[x];
    }
    sums_.resize(width_);
  }

  // How much neighbouring columns differ when the last band is moved by `shift` against the first.
  double GetSharpness(int shift) {
    std::fill(sums_.begin(), sums_.end(), 0);
    for (size_t i = 0; i < bands_.size(); ++i) {
      double share = (i + 0.5) / bands_.size() - 0.5;
      const float* __restrict band = bands_[i].data() + margin_ + std::lround(shift * share);
      float* __restrict sums = sums_.data();
      for (int x = 0; x < width_; ++x) sums[x] += band[x];
    }
    double sharpness = 0;
    for (int x = 1; x < width_; ++x) sharpness += (sums_[x] - sums_[x - 1]) * (sums_[x] - sums_[x - 1]);
    return sharpness;
  }

 private:
  int width_;
  int margin_;
  std::vector<std::vector<float>> bands_;
  std::vector<float> sums_;
};

}  // namespace

double SharpenAngle(const OrientedBox& box, const GrayImage& image) {
  BoxSampler sampler(box, image);
  int reach = std::min(static_cast<int>(sampler.Height() * kGreatestSlope), kMaxShift);
  if (reach == 0) return box.Angle;

  // The angle is right already when no other one is clearly better: a pixel of shift is much for short bars.
  constexpr double kClearlyBetter = 1.02;
  BandStack bands(sampler, reach);
  int best = 0;
  double greatest = bands.GetSharpness(0) * kClearlyBetter;
  for (int shift = -reach; shift <= reach; ++shift) {
    double sharpness = bands.GetSharpness(shift);
    if (sharpness > greatest) {
      greatest = sharpness;
      best = shift;
    }
  }
  if (best == 0) return box.Angle;
  return std::atan(std::tan(box.Angle - std::atan(static_cast<double>(best) / sampler.Height())));
}

}  // namespace tavix
