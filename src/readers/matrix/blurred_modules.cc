#include "readers/matrix/blurred_modules.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "imaging/window_sums.h"
#include "readers/matrix/module_chooser.h"

namespace tavix {
namespace {

using enum BlurredView::Freedom;

constexpr int kMargin = ModuleChooser::kMargin;
constexpr float kUncertain = 0.25f;  // the variance of a module that is dark or light with equal chances

// What is taken for the modules of a symbol while it is read, with paper around.
class Assumption {
 public:
  explicit Assumption(const KnownModules& known)
      : Dark(known.Width + 2 * kMargin, known.Height + 2 * kMargin), Variances(Dark.Clone()) {
    for (int y = 0; y < known.Height; ++y) {
      for (int x = 0; x < known.Width; ++x) {
        const int i = (y + kMargin) * Dark.Width + x + kMargin;
        Dark.Pixels[i] = known.Row(y)[x] == KnownModule::Dark ? 1.0f : 0.0f;
        if (known.Row(y)[x] != KnownModule::Unknown) continue;
        Dark.Pixels[i] = 0.5f;
        Variances.Pixels[i] = kUncertain;
        unknown_.push_back(i);
      }
    }
  }

  // Chooses the unknown modules that look most like the picture. Those around which others were chosen before, or which
  // explain it badly, stay uncertain. False when there is nothing more to gain.
  bool Improve(const BlurredView& view) {
    const FloatImage before = Dark.Clone();
    ModuleChooser(view.GetKernel(), view.MeasureDarkness(), unknown_).Choose(Dark);

    constexpr int kRadius = 2;
    constexpr float kTypical = 0.125f;      // share of the modules that surely are right, if any
    constexpr float kMostTypical = 3;       // times the error of the worst of these
    constexpr float kAlwaysGood = 0.0004f;  // a fiftieth of the contrast, squared
    const FloatImage errors = ComputeWindowMeans(view.MeasureErrors(Dark), kRadius);
    std::vector<float> sorted;
    for (int i : unknown_) sorted.push_back(errors.Pixels[i]);
    const auto typical = sorted.begin() + static_cast<ptrdiff_t>(kTypical * static_cast<float>(sorted.size()));
    std::nth_element(sorted.begin(), typical, sorted.end());
    const float most = std::max(kMostTypical * *typical, kAlwaysGood);
    bool is_certain = true;
    for (int i : unknown_) {
      const bool is_explained = errors.Pixels[i] <= most;
      Variances.Pixels[i] = is_explained ? 0 : kUncertain;
      is_certain &= is_explained;
    }
    return !is_certain || Dark.Pixels != before.Pixels;
  }

  // The mean square of what the unknown modules, certain or not, leave unexplained.
  double MeasureError(const BlurredView& view) const {
    const FloatImage errors = view.MeasureErrors(Dark);
    double sum = 0;
    for (int i : unknown_) sum += errors.Pixels[i];
    return sum / static_cast<double>(unknown_.size());
  }

  FloatImage Dark;       // 1 for dark modules, 0 for light ones
  FloatImage Variances;  // 0 for modules that are certain

 private:
  std::vector<int> unknown_;  // indexes
};

// The view of the known modules that looks most like the picture.
std::optional<BlurredView> FindView(const GrayImage& image, const BlurredView::Corners& corners,
                                    const Assumption& modules) {
  constexpr float kMostNoiseAtFirst = 0.6f;  // the place may be wrong by half a module
  constexpr float kMostNoise = 0.3f;
  constexpr int kRounds = 4;
  std::optional<BlurredView> best;
  for (float radius : {0.5f, 0.8f, 1.1f, 1.4f}) {
    BlurredView view(image, corners, radius);
    if (!view.Fit(modules.Dark, modules.Variances, Light)) continue;
    if (!best || view.Noise() < best->Noise()) best.emplace(std::move(view));
  }
  if (!best || best->Noise() > kMostNoiseAtFirst) return std::nullopt;
  for (int round = 0; round < kRounds; ++round) {
    if (!best->Fit(modules.Dark, modules.Variances, Even)) return std::nullopt;
  }
  if (best->Noise() > kMostNoise) return std::nullopt;
  return best;
}

}  // namespace

// View and modules need each other. Around the known modules the view is right at once, so the modules chosen there
// are, too, and lead it farther, until it is right everywhere.
std::optional<BlurredModules> ReadBlurredModulesAt(const GrayImage& image, const KnownModules& known,
                                                   const BlurredView::Corners& corners) {
  constexpr int kMostRounds = 12;
  constexpr float kMostNoise = 0.12f;
  constexpr float kClearNoise = 0.05f;
  Assumption modules(known);
  std::optional<BlurredView> view = FindView(image, corners, modules);
  if (!view) return std::nullopt;
  for (int round = 0; round < kMostRounds && modules.Improve(*view); ++round) {
    const BlurredView::Freedom freedom = round == 0 ? Even : Curved;
    for (int i = 0; i < 2; ++i) {
      if (!view->Fit(modules.Dark, modules.Variances, freedom)) return std::nullopt;
    }
    if (view->Noise() > kMostNoise) return std::nullopt;
  }
  const double noise = std::sqrt(modules.MeasureError(*view));
  if (noise > kMostNoise) return std::nullopt;

  BlurredModules result{ModuleMatrix(known.Width, known.Height, kUnfilled), {}, noise <= kClearNoise};
  for (int y = 0; y < known.Height; ++y) {
    const float* dark = modules.Dark.Row(y + kMargin) + kMargin;
    for (int x = 0; x < known.Width; ++x) result.Modules.Row(y)[x] = dark[x] > 0.5f;
  }
  const double right = known.Width;
  const double below = known.Height;
  result.Corners = {view->At(0, 0), view->At(right, 0), view->At(right, below), view->At(0, below)};
  return result;
}

}  // namespace tavix
