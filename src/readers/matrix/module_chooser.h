#pragma once

#include <array>
#include <vector>

#include "readers/matrix/blur_kernel.h"

namespace tavix {

// How dark the picture is at each sample of each module: 0 like paper, 1 like ink.
using DarknessSamples = std::array<FloatImage, kModuleSamples>;

// Chooses, where blur has mixed the grays of the modules, those that together explain the picture best.
class ModuleChooser {
 public:
  // Around the modules there have to be `kMargin` others that are all known.
  static constexpr int kMargin = 2 * kBlurReach;

  // `unknown` are the indexes of the modules to choose.
  ModuleChooser(const BlurKernel& kernel, const DarknessSamples& darkness, std::vector<int> unknown);

  // `dark` holds 1 for dark modules, 0 for light ones. Of the unknown ones `doubt` becomes the variance: 0 where the
  // other choice would leave much more of the picture unexplained than `noise`, the usual difference of a sample.
  void Choose(FloatImage& dark, FloatImage& doubt, float noise);

 private:
  static constexpr int kSide = 2 * kMargin + 1;  // of the surroundings in which modules share samples

  float& Shared(int across, int down) { return shared_[(down + kMargin) * kSide + across + kMargin]; }
  void SetModule(int index, float value);
  float CostOfFlipping(int index) const;
  template <typename Visit>
  void VisitPartners(int index, Visit visit) const;
  void ChooseGradually();
  void FlipWrong();

  std::vector<int> unknown_;
  int width_;
  std::array<float, kSide * kSide> shared_;  // what two modules at this distance explain both
  std::vector<float> unexplained_;           // what is left for each module to explain
  std::vector<uint8_t> is_unknown_;
  float* dark_ = nullptr;
};

}  // namespace tavix
