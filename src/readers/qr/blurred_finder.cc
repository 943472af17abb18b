#include "readers/qr/blurred_finder.h"

#include <algorithm>
#include <cstdlib>

#include "imaging/gray_sampler.h"
#include "readers/matrix/blurred_rings.h"

namespace tavix {

bool IsBlurred(const GrayImage& image, const FinderPattern& finder) {
  // Between core and paper; a blur of one module leaves half of the light.
  constexpr float kLightestRing = 0.75f;
  constexpr float kDarkestSide = 0.25f;
  constexpr float kLeastContrast = 20;
  float ring = 0;
  float darkest = 255;
  float paper = 0;
  for (int quarters = 0; quarters < 4; ++quarters) {
    const FinderPattern turned = Turn(finder, quarters);
    const float side = SampleGray(image, turned.At(2, 0));
    ring += side / 4;
    darkest = std::min(darkest, side);
    paper = std::max(paper, SampleGray(image, turned.At(5, 5)));  // outside of the symbol for one of the corners
  }
  const float core = SampleGray(image, finder.Center);
  const float contrast = paper - core;
  return contrast >= kLeastContrast && darkest - core > kDarkestSide * contrast &&
         ring - core < kLightestRing * contrast;
}

std::optional<FinderPattern> MeasureBlurredFinder(const GrayImage& image, const FinderPattern& guess) {
  constexpr float kMostNoise = 0.1f;  // texture leaves more
  constexpr int kRadius = 4;          // of the pattern and the light modules around it
  constexpr int kSide = 2 * kRadius + 1;
  const KnownModules rings = GatherKnownModules(kSide, kSide, [](int x, int y) {
    const int ring = std::max(std::abs(x - kRadius), std::abs(y - kRadius));
    return std::optional(ring <= 1 || ring == 3);
  });
  return MeasureBlurredRings(image, guess, rings, kMostNoise);
}

}  // namespace tavix
