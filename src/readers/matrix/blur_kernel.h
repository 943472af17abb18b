#pragma once

#include <array>

#include "imaging/rasters.h"

namespace tavix {

// Blur is compared with the picture at 3 x 3 places of each module, its samples, row by row.
inline constexpr int kSampleSide = 3;
inline constexpr int kModuleSamples = kSampleSide * kSampleSide;

// How much of the gray at a place comes from each of the modules around it, row by row. Blur reaches two modules far.
inline constexpr int kBlurReach = 2;
inline constexpr int kBlurSide = 2 * kBlurReach + 1;
using BlurShares = std::array<float, kBlurSide * kBlurSide>;

// A lens out of focus spreads the light of each point over a disk.
struct BlurKernel {
  // `radius` of the disk in modules.
  explicit BlurKernel(float radius);

  // Of each sample; and how much they grow per module by which the sample is moved to the right, or down.
  std::array<BlurShares, kModuleSamples> Shares;
  std::array<BlurShares, kModuleSamples> GrowthAcross;
  std::array<BlurShares, kModuleSamples> GrowthDown;
};

// The sums of `modules` around each module, each with its share. Those less than kBlurReach from the edge stay as they
// are.
void SpreadModules(const FloatImage& modules, const BlurShares& shares, FloatImage& sums);

}  // namespace tavix
