#include "readers/qr/alignment_pattern.h"

#include <algorithm>
#include <cmath>

#include "readers/qr/gray_sampler.h"
#include "readers/qr/ring_edges.h"

namespace tavix {
namespace {

struct Likeness {
  float Contrast = 0;  // between the means of the light and the dark modules
  int WrongModules = 25;
};

class Matcher {
 public:
  Matcher(const GrayImage& image, Vector2 across, Vector2 down) : image_(image), across_(across), down_(down) {}

  Likeness Match(Vector2 center) const {
    float grays[5][5];
    float dark = 0, light = 0;
    for (int y = 0; y < 5; ++y) {
      for (int x = 0; x < 5; ++x) {
        const float gray = grays[y][x] = SampleGray(image_, center + (x - 2.0) * across_ + (y - 2.0) * down_);
        (IsDark(x, y) ? dark : light) += gray;
      }
    }
    Likeness likeness{light / 8 - dark / 17, 0};
    const float threshold = (light / 8 + dark / 17) / 2;
    for (int y = 0; y < 5; ++y) {
      for (int x = 0; x < 5; ++x) likeness.WrongModules += (grays[y][x] < threshold) != IsDark(x, y);
    }
    return likeness;
  }

 private:
  static bool IsDark(int x, int y) { return std::max(std::abs(x - 2), std::abs(y - 2)) != 1; }

  const GrayImage& image_;
  Vector2 across_;
  Vector2 down_;
};

}  // namespace

std::optional<Vector2> FindAlignmentPattern(const GrayImage& image, Vector2 expected, Vector2 across, Vector2 down,
                                            double reach) {
  constexpr float kLeastContrast = 12;
  constexpr int kMostWrong = 4;
  constexpr double kStep = 0.5;
  const Matcher matcher(image, across, down);
  const int steps = static_cast<int>(reach / kStep);
  float best = 0;
  Vector2 center = expected;
  for (int y = -steps; y <= steps; ++y) {
    for (int x = -steps; x <= steps; ++x) {
      const Vector2 place = expected + kStep * x * across + kStep * y * down;
      const Likeness likeness = matcher.Match(place);
      if (likeness.WrongModules > kMostWrong || likeness.Contrast < kLeastContrast) continue;
      // Of patterns that look alike the nearer one.
      const float value = likeness.Contrast * (1 - 0.05f * static_cast<float>(likeness.WrongModules)) *
                          (1 - 0.05f * static_cast<float>(kStep * std::hypot(x, y)));
      if (value > best) {
        best = value;
        center = place;
      }
    }
  }
  if (best == 0) return std::nullopt;

  // Its outer edges say nothing: what lies beyond may be dark.
  constexpr Rings kRings = {0.5, 2};
  constexpr int kRounds = 3;
  for (int round = 0; round < kRounds; ++round) {
    const auto right = FitRingEdges(image, center, across, down, kRings);
    const auto below = FitRingEdges(image, center, down, across, kRings);
    if (!right || !below) break;
    center += right->Shift * across + below->Shift * down;
  }
  return center;
}

}  // namespace tavix
