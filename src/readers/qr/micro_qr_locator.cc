#include "readers/qr/micro_qr_locator.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "imaging/perspective_solver.h"
#include "readers/qr/gray_sampler.h"
#include "symbology/qr_layout.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace {

// The symbol as the finder pattern at its top left shows it, with what a camera adds that sees it at a slant.
struct SlantedFrame {
  FinderPattern Finder;
  double Right = 0;  // how much smaller the modules become from each to the next
  double Below = 0;

  // In modules from the top left corner of the symbol.
  Vector2 At(double x, double y) const {
    x -= 3.5;
    y -= 3.5;
    const double depth = 1 + Right * x + Below * y;
    return Finder.At(x / depth, y / depth);
  }
};

class Locator {
 public:
  Locator(const GrayImage& image, const FinderPattern& finder) : image_(image), frame_{finder} {
    float dark = 0, light = 0;
    for (int i = 0; i < 7; ++i) {
      dark += GrayAt(i, 0) + GrayAt(0, i);
      light += GrayAt(i, -1) + GrayAt(-1, i);
    }
    contrast_ = (light - dark) / 14;
    threshold_ = (light + dark) / 28;
  }

  std::optional<MicroQrSymbol> Locate() {
    constexpr int kMostErrors = 3;
    uint32_t word = 0;
    for (Point place : MicroQrFormatModules()) word = 2 * word + (GrayAt(place.X, place.Y) < threshold_);
    const auto best = std::min_element(kMicroQrFormatWords.begin(), kMicroQrFormatWords.end(),
                                       [&](uint32_t a, uint32_t b) { return std::popcount(a ^ word) < std::popcount(b ^ word); });
    if (std::popcount(*best ^ word) > kMostErrors) return std::nullopt;

    struct Kind {
      int Version;
      int Level;
    };
    static constexpr Kind kKinds[8] = {{1, 0}, {2, 0}, {2, 1}, {3, 0}, {3, 1}, {4, 0}, {4, 1}, {4, 2}};
    const int value = static_cast<int>(best - kMicroQrFormatWords.begin());
    const Kind kind = kKinds[value / 4];
    const int side = MicroQrSide(kind.Version);
    if (!FitTimingPatterns(side) || !HasQuietZone(side)) return std::nullopt;

    const float end = static_cast<float>(side);
    const ProjectiveTransform perspective = PerspectiveSolver::Solve(
        {{{0, 0}, {end, 0}, {end, end}, {0, end}}}, {PointAt(0, 0), PointAt(end, 0), PointAt(end, end), PointAt(0, end)});
    return MicroQrSymbol{kind.Version, kind.Level, value % 4, ModuleGrid(perspective)};
  }

 private:
  // The middle of a module.
  float GrayAt(int x, int y) const { return SampleGray(image_, frame_.At(x + 0.5, y + 0.5)); }
  PointF PointAt(double x, double y) const {
    const Vector2 place = frame_.At(x, y);
    return {static_cast<float>(place.X), static_cast<float>(place.Y)};
  }

  // The contrast of both timing patterns with the light ends behind them.
  float MeasureTiming(int side) const {
    float dark = 0, light = 0;
    for (int i = 7; i <= side; ++i) (i % 2 == 0 ? dark : light) += GrayAt(i, 0) + GrayAt(0, i);
    const int pairs = (side - 7) / 2;
    return light / static_cast<float>(2 * pairs + 2) - dark / static_cast<float>(2 * pairs);
  }

  // Takes the slant at which the timing patterns show best.
  bool FitTimingPatterns(int side) {
    constexpr float kLeastShare = 0.4f;  // of the contrast of the finder pattern; blur leaves less
    constexpr double kStep = 0.004;
    constexpr int kSteps = 6;
    SlantedFrame best = frame_;
    float most = MeasureTiming(side);
    for (int right = -kSteps; right <= kSteps; ++right) {
      for (int below = -kSteps; below <= kSteps; ++below) {
        frame_.Right = kStep * right;
        frame_.Below = kStep * below;
        const float contrast = MeasureTiming(side);
        if (contrast <= most) continue;
        most = contrast;
        best = frame_;
      }
    }
    frame_ = best;
    return most >= kLeastShare * contrast_;
  }

  bool HasQuietZone(int side) const {
    constexpr double kLeastLight = 0.85;
    int light[2] = {};
    for (int i = 0; i < side; ++i) {
      light[0] += GrayAt(i, -1) >= threshold_;
      light[1] += GrayAt(-1, i) >= threshold_;
    }
    return std::min(light[0], light[1]) >= kLeastLight * side;
  }

  const GrayImage& image_;
  SlantedFrame frame_;
  float contrast_;
  float threshold_;
};

}  // namespace

std::optional<MicroQrSymbol> LocateMicroQr(const GrayImage& image, const FinderPattern& finder) {
  for (int quarters = 0; quarters < 4; ++quarters) {
    std::optional<MicroQrSymbol> symbol = Locator(image, Turn(finder, quarters)).Locate();
    if (symbol) return symbol;
  }
  return std::nullopt;
}

}  // namespace tavix
