#include "imaging/angle_tools.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

namespace tavix::AngleTools {
namespace {

// What opposite directions have in common is texture, not an edge.
template <typename Number>
void CancelOpposites(std::array<Number, 4>& responses) {
  for (int i : {0, 1}) {
    Number common = std::min(responses[i], responses[i + 2]);
    responses[i] -= common;
    responses[i + 2] -= common;
  }
}

}  // namespace

void SumDirectionDifferences(std::span<const Point> points, const GrayImage& image, DirectionSums& sums) {
  for (auto [x, y] : points) {
    if (x <= 0 || x >= image.Width - 1 || y <= 0 || y >= image.Height - 1) continue;
    const uint8_t* above = image.Row(y - 1) + x;
    const uint8_t* here = image.Row(y) + x;
    const uint8_t* below = image.Row(y + 1) + x;
    auto change = [center = *here](uint8_t a, uint8_t b) { return std::abs(a - center) + std::abs(b - center); };
    std::array<int, 4> responses = {change(above[0], below[0]), change(above[-1], below[1]), change(here[-1], here[1]),
                                    change(above[1], below[-1])};
    CancelOpposites(responses);
    for (int i = 0; i < 4; ++i) sums[i] += responses[i];
  }
}

float EstimateAngle(DirectionSums responses) {
  CancelOpposites(responses);
  int strongest = static_cast<int>(std::max_element(responses.begin(), responses.end()) - responses.begin());

  // Directions in the order of their angles, so that neighbours lie 45 degrees apart.
  constexpr float kPi = std::numbers::pi_v<float>;
  constexpr float kAngles[] = {0, kPi / 4, kPi / 2, -kPi / 4};
  float before = responses[(strongest + 3) % 4];
  float after = responses[(strongest + 1) % 4];
  float lean = before > after ? -before : after;
  return kAngles[strongest] + lean / responses[strongest] * (kPi / 8);
}

float NormalizeAngle(float angle) {
  double folded = std::atan(std::tan(double{angle}));
  return static_cast<float>(folded < 0 ? std::numbers::pi + folded : folded);
}

}  // namespace tavix::AngleTools
