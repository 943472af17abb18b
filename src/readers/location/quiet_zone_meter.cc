#include "readers/location/quiet_zone_meter.h"

#include <algorithm>

namespace tavix {
namespace {

constexpr int kMinWidth = 3;
constexpr int kMaxWidth = 200;

// The number of clean columns from one on, going by `step`.
int CountCleanColumns(const BoxSampler& sampler, int first, int step, int limit) {
  int count = kMinWidth;
  for (; count < limit; ++count) {
    for (int row = 0; row < sampler.Height(); ++row) {
      if (sampler.ReadPixel(first + step * count, row) == 0) return count;
    }
  }
  return count;
}

}  // namespace

QuietZones MeasureQuietZones(const OrientedBox& box, const GrayImage& binary) {
  BoxSampler sampler(box, binary);
  int limit = std::min(static_cast<int>(2 * box.Length), kMaxWidth);
  return {CountCleanColumns(sampler, -1, -1, limit), CountCleanColumns(sampler, sampler.Width(), 1, limit)};
}

}  // namespace tavix
