#include "readers/qr/blurred_finder.h"

#include <algorithm>
#include <cstdlib>

#include "imaging/gray_sampler.h"
#include "readers/matrix/blurred_view.h"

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
  if (!IsBlurred(image, guess)) return std::nullopt;
  constexpr int kModules = 7;
  constexpr int kMargin = BlurredView::kMargin;
  constexpr int kRounds = 5;
  constexpr float kUsualBlur = 1.1f;  // modules
  constexpr float kMostNoise = 0.1f;  // texture leaves more

  // The pattern and the light modules around it; what lies farther away is unknown.
  FloatImage dark(kModules + 2 * kMargin, kModules + 2 * kMargin);
  FloatImage variances = dark.Clone();
  const int middle = dark.Width / 2;
  for (int y = 0; y < dark.Height; ++y) {
    for (int x = 0; x < dark.Width; ++x) {
      const int ring = std::max(std::abs(x - middle), std::abs(y - middle));
      dark.Row(y)[x] = ring <= 1 || ring == 3 ? 1.0f : ring <= 4 ? 0.0f : 0.5f;
      variances.Row(y)[x] = ring <= 4 ? 0 : BlurredView::kUncertain;
    }
  }

  constexpr double kCenter = kModules / 2.0;
  const BlurredView::Corners corners = BlurredView::PlaceCorners(
      kModules, kModules, [&](double x, double y) { return guess.At(x - kCenter, y - kCenter); });
  BlurredView view(image, corners, kUsualBlur);
  if (!view.Fit(dark, variances, BlurredView::Freedom::Light)) return std::nullopt;
  for (int round = 0; round < kRounds; ++round) {
    if (!view.Fit(dark, variances, BlurredView::Freedom::Even)) return std::nullopt;
  }
  if (view.Noise() > kMostNoise) return std::nullopt;
  return FinderPattern{view.At(kCenter, kCenter), view.At(kCenter + 0.5, kCenter) - view.At(kCenter - 0.5, kCenter),
                       view.At(kCenter, kCenter + 0.5) - view.At(kCenter, kCenter - 0.5)};
}

}  // namespace tavix
