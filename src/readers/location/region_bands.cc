#include "readers/location/region_bands.h"

#include <algorithm>
#include <cmath>

#include "imaging/geometry.h"

namespace tavix {

std::vector<OrientedBox> LayBands(const Rectangle& region, double angle) {
  constexpr float kHeight = 32;
  constexpr int kMaxCount = 7;
  const PointF along{static_cast<float>(std::cos(angle)), static_cast<float>(std::sin(angle))};
  const PointF across{-along.Y, along.X};
  const PointF center{region.X + region.Width / 2.0f, region.Y + region.Height / 2.0f};

  // How far it is from the center to the edge.
  auto get_reach = [&](PointF direction) {
    constexpr float kLeast = 1e-6f;
    return std::min(region.Width / std::max(std::abs(direction.X), kLeast),
                    region.Height / std::max(std::abs(direction.Y), kLeast)) /
           2;
  };
  const float half_width = get_reach(across);
  const float reach = get_reach(along);
  const int count = std::clamp(static_cast<int>(reach / kHeight), 1, kMaxCount);
  const float half_height = std::min(reach, kHeight) / 2;

  std::vector<OrientedBox> bands;
  for (int band = 0; band < count; ++band) {
    const float middle = reach * ((2 * band + 1.0f) / count - 1);
    bands.push_back(FitBox({center.X + middle * along.X, center.Y + middle * along.Y}, half_width, half_height, angle));
  }
  return bands;
}

}  // namespace tavix
