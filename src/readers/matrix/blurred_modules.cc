#include "readers/matrix/blurred_modules.h"

#include <optional>
#include <utility>
#include <vector>

#include "readers/matrix/module_chooser.h"

namespace tavix {
namespace {

constexpr int kMargin = ModuleChooser::kMargin;

// The blur with which the known modules look most like the picture.
std::optional<BlurredView> FindView(const GrayImage& image, const BlurredView::Corners& corners, const FloatImage& dark,
                                    const FloatImage& variances) {
  using enum BlurredView::Freedom;
  std::optional<BlurredView> best;
  for (float radius : {0.5f, 0.8f, 1.1f, 1.4f}) {
    BlurredView view(image, corners, radius);
    if (!view.Fit(dark, variances, Light)) continue;
    if (!best || view.Noise() < best->Noise()) best.emplace(std::move(view));
  }
  if (!best) return std::nullopt;
  for (int round = 0; round < 4; ++round) {
    if (!best->Fit(dark, variances, Even)) return std::nullopt;
  }
  return best;
}

}  // namespace

std::optional<BlurredModules> ReadBlurredModulesAt(const GrayImage& image, const KnownModules& known,
                                                   const BlurredView::Corners& corners) {
  using enum BlurredView::Freedom;
  constexpr int kMostRounds = 8;
  constexpr float kMostNoise = 0.05f;

  FloatImage dark(known.Width + 2 * kMargin, known.Height + 2 * kMargin);
  FloatImage variances = dark.Clone();
  std::vector<int> unknown;
  for (int y = 0; y < known.Height; ++y) {
    for (int x = 0; x < known.Width; ++x) {
      const int i = (y + kMargin) * dark.Width + x + kMargin;
      dark.Pixels[i] = known.Row(y)[x] == KnownModule::Dark ? 1.0f : 0.0f;
      if (known.Row(y)[x] != KnownModule::Unknown) continue;
      dark.Pixels[i] = 0.5f;
      variances.Pixels[i] = 0.25f;
      unknown.push_back(i);
    }
  }

  std::optional<BlurredView> view = FindView(image, corners, dark, variances);
  if (!view) return std::nullopt;
  // Where the known modules are, the view is right, and so are the modules chosen there; these lead further.
  for (int round = 0; round < kMostRounds; ++round) {
    const FloatImage before = dark.Clone();
    ModuleChooser(view->GetKernel(), view->MeasureDarkness(), unknown).Choose(dark, variances, view->Noise());
    if (dark.Pixels == before.Pixels) break;
    for (int i = 0; i < 2; ++i) {
      if (!view->Fit(dark, variances, round == 0 ? Even : Curved)) return std::nullopt;
    }
  }
  if (view->Noise() > kMostNoise) return std::nullopt;

  BlurredModules result{ModuleMatrix(known.Width, known.Height, kUnfilled), {}};
  for (int y = 0; y < known.Height; ++y) {
    for (int x = 0; x < known.Width; ++x) result.Modules.Row(y)[x] = dark.Row(y + kMargin)[x + kMargin] > 0.5f;
  }
  const double right = known.Width, below = known.Height;
  result.Corners = {view->At(0, 0), view->At(right, 0), view->At(right, below), view->At(0, below)};
  return result;
}

}  // namespace tavix
