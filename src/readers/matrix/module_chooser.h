#pragma once

#include <array>
#include <cstdint>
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

  // `dark` holds 1 for each dark module, 0 for light ones; the unknown ones are set.
  void Choose(FloatImage& dark);

 private:
  static constexpr int kSide = 2 * kMargin + 1;  // of the surroundings in which modules share samples

  float Shared(int across, int down) const { return shared_[(down + kMargin) * kSide + across + kMargin]; }
  void SetModule(int index, float dark);
  void Explain(int index, float more);
  float CostOfFlipping(int index) const;
  bool ImproveBlock(int index);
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
