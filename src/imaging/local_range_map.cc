#include "imaging/local_range_map.h"

#include <algorithm>
#include <numeric>
#include <span>
#include <vector>

#include "base/exception.h"
#include "imaging/raster_convert.h"

namespace tavix {
namespace {

// The levels that become 0 and 255.
struct LevelRange {
  int Low;
  int High;

  // Equal ends leave nothing to spread.
  bool IsEmpty() const { return Low == High; }
  uint8_t Spread(int level) const { return std::clamp((level - Low) * 255 / (High - Low), 0, 255); }
};

// Cuts `fraction` of all that was counted off at either end, at least one.
LevelRange CutEnds(std::span<const int32_t> histogram, float fraction) {
  int64_t total = std::accumulate(histogram.begin(), histogram.end(), int64_t{0});
  int64_t cut = static_cast<int64_t>(std::max(1.0f, static_cast<float>(total) * fraction));
  int last = static_cast<int>(histogram.size()) - 1;
  LevelRange range{0, last};
  for (int64_t count = histogram[0]; count < cut && range.Low < last;) count += histogram[++range.Low];
  for (int64_t count = histogram[last]; count < cut && range.High > 0;) count += histogram[--range.High];
  return range;
}

}  // namespace

GrayHistogram LocalRangeMap::GetHistogram(const GrayImage& image) {
  return CountGrays(image.Pixels.data(), image.Width, image.Height, image.Width);
}

GrayHistogram LocalRangeMap::GetRegionHistogram(const GrayImage& image, const Rectangle& rectangle) {
  int x = std::max(rectangle.X, 0);
  int y = std::max(rectangle.Y, 0);
  int64_t right = int64_t{rectangle.X} + rectangle.Width;
  int64_t bottom = int64_t{rectangle.Y} + rectangle.Height;
  if (rectangle.X < 0 || rectangle.Y < 0 || right > image.Width || bottom > image.Height) {
    right = image.Width;
    bottom = image.Height;
  }
  if (x >= right || y >= bottom) return {};
  return CountGrays(image.Row(y) + x, static_cast<int>(right) - x, static_cast<int>(bottom) - y, image.Width);
}

std::array<uint8_t, 256> LocalRangeMap::ContrastStretch(const GrayHistogram& histogram, float fraction) {
  LevelRange range = CutEnds(histogram, fraction);
  std::array<uint8_t, 256> stretch;
  for (int value = 0; value < 256; ++value) stretch[value] = range.IsEmpty() ? value : range.Spread(value);
  return stretch;
}

GrayImage LocalRangeMap::StretchFloatToGray(const FloatImage& image, int level_count, float fraction) {
  if (image.IsEmpty()) throw IndexOutOfRangeException("An image without values has no least and greatest value.");
  auto [least, greatest] = std::minmax_element(image.Pixels.begin(), image.Pixels.end());
  float start = *least;
  float range = *greatest - start;
  if (!(range > 0)) return RasterConvert::FloatToGray(image);

  IntImage levels(image.Width, image.Height, kUnfilled);
  std::vector<int32_t> histogram(level_count);
  for (size_t i = 0; i < levels.Pixels.size(); ++i) {
    float level = (image.Pixels[i] - start) * level_count / range;
    levels.Pixels[i] = static_cast<int>(std::min(level, level_count - 1.0f));
    ++histogram[levels.Pixels[i]];
  }
  LevelRange levels_used = CutEnds(histogram, fraction);
  if (levels_used.High <= levels_used.Low) return RasterConvert::FloatToGray(image);

  GrayImage result(image.Width, image.Height, kUnfilled);
  std::transform(levels.Pixels.begin(), levels.Pixels.end(), result.Pixels.begin(),
                 [&](int level) { return levels_used.Spread(level); });
  return result;
}

FloatImage LocalRangeMap::NormalizeFloat(const FloatImage& image) {
  if (image.IsEmpty()) throw IndexOutOfRangeException("An image without values has no least and greatest value.");
  auto [least, greatest] = std::minmax_element(image.Pixels.begin(), image.Pixels.end());
  float start = *least;
  float range = *greatest - start;
  FloatImage result = image.Clone();
  if (range > 0) {
    for (float& value : result.Pixels) value = (value - start) * 255 / range;
  }
  return result;
}

}  // namespace tavix
