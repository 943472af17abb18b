#include "readers/aztec/bulls_eye.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <vector>

#include "imaging/gray_sampler.h"
#include "readers/common/ring_edges.h"

namespace tavix {
namespace {

constexpr int kRadius = 4;  // of the rings that all symbols have

// Finds the length of a module along a ray: the one with which the rings differ most from each other.
class RayScanner {
 public:
  RayScanner(const GrayImage& image, Vector2 center, double longest, bool is_light_on_dark)
      : image_(image), center_(center), longest_(longest), core_sign_(is_light_on_dark ? 1.0f : -1.0f) {}

  // Nothing when the rings don't differ.
  std::optional<double> FindModuleLength(Vector2 direction) const {
    constexpr float kLeastContrast = 12;
    const double step = kReach * longest_ / kSamples;
    std::array<float, kSamples + 2> sums;  // of the samples before each place
    sums[0] = 0;
    for (int i = 0; i < kSamples; ++i) {
      sums[i + 1] = sums[i] + SampleGray(image_, center_ + (i + 0.5) * step * direction);
    }
    sums[kSamples + 1] = sums[kSamples];

    float best_contrast = kLeastContrast;
    double best = 0;
    for (const ModuleLength& length : GetLengths()) {
      float ends[kRadius + 1];  // the sums up to the end of the core and of each ring
      for (int ring = 0; ring <= kRadius; ++ring) {
        const Place& place = length.Ends[ring];
        ends[ring] = sums[place.Index] + place.Fraction * (sums[place.Index + 1] - sums[place.Index]);
      }
      // The core is small and says little.
      const float like_core = ends[2] - ends[1] + ends[4] - ends[3];
      const float others = ends[1] - ends[0] + ends[3] - ends[2];
      const float contrast = core_sign_ * (like_core - others) * length.Weight;
      if (contrast <= best_contrast) continue;
      best_contrast = contrast;
      best = length.Share * longest_;
    }
    return best == 0 ? std::nullopt : std::optional(best);
  }

 private:
  static constexpr int kSamples = 48;
  static constexpr int kLengths = 28;
  static constexpr double kRange = 4;    // from the shortest to the longest length
  static constexpr double kReach = 4.5;  // modules

  struct Place {
    int Index;  // of a sample
    float Fraction;
  };
  struct ModuleLength {
    double Share;  // of the longest one
    float Weight;  // one by the number of samples in two rings
    std::array<Place, kRadius + 1> Ends;
  };

  static const std::array<ModuleLength, kLengths>& GetLengths() {
    static const std::array<ModuleLength, kLengths> lengths = [] {
      std::array<ModuleLength, kLengths> all;
      for (int i = 0; i < kLengths; ++i) {
        const double share = std::pow(kRange, static_cast<double>(i) / (kLengths - 1) - 1);
        all[i].Share = share;
        all[i].Weight = static_cast<float>(kReach / (2 * share * kSamples));
        for (int ring = 0; ring <= kRadius; ++ring) {
          const double place = (0.5 + ring) * share / kReach * kSamples;
          all[i].Ends[ring] = {static_cast<int>(place), static_cast<float>(place - std::floor(place))};
        }
      }
      return all;
    }();
    return lengths;
  }

  const GrayImage& image_;
  Vector2 center_;
  double longest_;
  float core_sign_;
};

// Nothing when the lengths on opposite sides of the center differ, as they do in mere texture.
std::optional<FinderPattern> FitOutline(const RayScanner& scanner, Vector2 center) {
  constexpr int kPairs = 12;
  constexpr size_t kLeastRays = 14;
  constexpr int kMostUnequal = 3;
  constexpr double kMostDifference = 0.3;
  std::vector<Vector2> outline;
  int unequal = 0;
  for (int i = 0; i < kPairs; ++i) {
    const int pair = i * 5 % kPairs;  // all around from the beginning, so that texture is given up early
    const double angle = std::numbers::pi * pair / kPairs;
    const Vector2 direction = {std::cos(angle), std::sin(angle)};
    const std::optional<double> forth = scanner.FindModuleLength(direction);
    const std::optional<double> back = scanner.FindModuleLength(-direction);
    if (forth) outline.push_back(*forth * direction);
    if (back) outline.push_back(-*back * direction);
    const bool is_unequal = forth && back && std::abs(*forth - *back) > kMostDifference * std::min(*forth, *back);
    if (is_unequal && ++unequal > kMostUnequal) return std::nullopt;
    if (outline.size() + 2 * (kPairs - 1 - i) < kLeastRays) return std::nullopt;
  }
  return FitFinderPattern(center, outline);
}

// How many of the 81 modules of the rings have the wrong color.
int CountWrongModules(const GrayImage& image, const BullsEye& bulls_eye) {
  constexpr float kLeastContrast = 10;
  constexpr int kSide = 2 * kRadius + 1;
  float grays[kSide][kSide];
  float sums[2] = {};
  auto find_color = [](int x, int y) { return std::max(std::abs(x), std::abs(y)) % 2; };  // 0 as the core
  for (int y = -kRadius; y <= kRadius; ++y) {
    for (int x = -kRadius; x <= kRadius; ++x) {
      sums[find_color(x, y)] += grays[y + kRadius][x + kRadius] = SampleGray(image, bulls_eye.Pattern.At(x, y));
    }
  }
  const float core = sums[0] / 49;
  const float other = sums[1] / 32;
  if ((bulls_eye.IsLightOnDark ? core - other : other - core) < kLeastContrast) return kSide * kSide;
  int wrong = 0;
  for (int y = -kRadius; y <= kRadius; ++y) {
    for (int x = -kRadius; x <= kRadius; ++x) {
      const bool is_like_core = (grays[y + kRadius][x + kRadius] < (core + other) / 2) == (core < other);
      wrong += is_like_core != (find_color(x, y) == 0);
    }
  }
  return wrong;
}

}  // namespace

std::optional<BullsEye> MeasureBullsEye(const GrayImage& image, Vector2 center, double longest, bool is_light_on_dark) {
  constexpr int kMostWrong = 22;  // chance has half of 81
  const std::optional<FinderPattern> pattern = FitOutline(RayScanner(image, center, longest, is_light_on_dark), center);
  if (!pattern) return std::nullopt;
  BullsEye bulls_eye = {*pattern, is_light_on_dark, 0};
  if (!SnapToRings(image, bulls_eye.Pattern, {0.5, kRadius, !is_light_on_dark})) return std::nullopt;
  bulls_eye.WrongModules = CountWrongModules(image, bulls_eye);
  return bulls_eye.WrongModules <= kMostWrong ? std::optional(bulls_eye) : std::nullopt;
}

}  // namespace tavix
