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

struct FloatRange {
  float Least;
  float Greatest;
};

// Of an image that is not empty.
FloatRange FindRange(const FloatImage& image) {
  // Four values in turn, so that no comparison waits for the one before.
  std::array<float, 4> least;
  std::array<float, 4> greatest;
  least.fill(image.Pixels[0]);
  greatest.fill(image.Pixels[0]);
  const size_t whole = image.Pixels.size() / 4 * 4;
  auto include = [&](float value, size_t i) {
    least[i] = value < least[i] ? value : least[i];
    greatest[i] = value > greatest[i] ? value : greatest[i];
  };
  for (size_t start = 0; start < whole; start += 4) {
    for (size_t i = 0; i < 4; ++i) include(image.Pixels[start + i], i);
  }
  for (size_t i = whole; i < image.Pixels.size(); ++i) include(image.Pixels[i], 0);
  return {*std::min_element(least.begin(), least.end()), *std::max_element(greatest.begin(), greatest.end())};
}

void LevelRow(int32_t* __restrict levels, const float* __restrict values, int width, float start, float range,
              int level_count) {
  const float count = static_cast<float>(level_count);
  for (int x = 0; x < width; ++x) {
    const float level = (values[x] - start) * count / range;
    levels[x] = static_cast<int>(level < count - 1 ? level : count - 1);
  }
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
  const auto [start, greatest] = FindRange(image);
  const float range = greatest - start;
  if (!(range > 0)) return RasterConvert::FloatToGray(image);

  IntImage levels(image.Width, image.Height, kUnfilled);
  std::vector<int32_t> histogram(level_count);
  for (int y = 0; y < image.Height; ++y) {
    LevelRow(levels.Row(y), image.Row(y), image.Width, start, range, level_count);
    for (int x = 0; x < image.Width; ++x) ++histogram[levels.Row(y)[x]];
  }
  LevelRange levels_used = CutEnds(histogram, fraction);
  if (levels_used.High <= levels_used.Low) return RasterConvert::FloatToGray(image);

  std::vector<uint8_t> grays(level_count);
  for (int level = 0; level < level_count; ++level) grays[level] = levels_used.Spread(level);
  GrayImage result(image.Width, image.Height, kUnfilled);
  std::transform(levels.Pixels.begin(), levels.Pixels.end(), result.Pixels.begin(),
                 [&](int level) { return grays[level]; });
  return result;
}

FloatImage LocalRangeMap::NormalizeFloat(const FloatImage& image) {
  if (image.IsEmpty()) throw IndexOutOfRangeException("An image without values has no least and greatest value.");
  const auto [start, greatest] = FindRange(image);
  const float range = greatest - start;
  FloatImage result = image.Clone();
  if (range > 0) {
    for (float& value : result.Pixels) value = (value - start) * 255 / range;
  }
  return result;
}

}  // namespace tavix
