#include "imaging/scale_space_detector.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "imaging/dark_components.h"
#include "imaging/gray_counter.h"
#include "imaging/gray_image_ops.h"
#include "imaging/image_binarizer.h"
#include "imaging/local_range_map.h"
#include "imaging/window_sums.h"

namespace tavix::ScaleSpaceDetector {
namespace {

constexpr int kRadius = 30;  // of the neighbourhood, at every size
constexpr int kWindowPixels = (2 * kRadius + 1) * (2 * kRadius + 1);
// Fewer pixels of high contrast in the neighbourhood say nothing about light and dark.
constexpr int kMinContrastPixels = kRadius * kRadius / 10;

// A reduced size at which dark blobs are looked for, and how many pixels they have there: more than the size before
// could show, at the most as many as fill its neighbourhood.
struct Level {
  int Scale;
  int MinPixels;
  int MaxPixels;
};
constexpr float kFilledWindow = 0.7f * kWindowPixels;
constexpr Level kHalf{2, static_cast<int>(kFilledWindow * 0.9f / 4), static_cast<int>(kFilledWindow * 4)};
constexpr Level kQuarter{4, static_cast<int>(kFilledWindow * 4 * 0.9f / 4), std::numeric_limits<int>::max()};

// Count and sum of the gray values of the high-contrast pixels in a window, in one number that can be summed up.
constexpr int kCountShift = 20;
static_assert(kWindowPixels * 255 < 1 << kCountShift && kWindowPixels < 1 << (32 - kCountShift));

void ContrastRow(uint8_t* __restrict contrasts, const uint8_t* __restrict minimum, const uint8_t* __restrict maximum,
                 int width) {
  for (int x = 0; x < width; ++x) {
    float low = minimum[x];
    float high = maximum[x];
    float contrast = (high - low) / (low + high + 0.001f) * 255 + 0.5f;
    contrasts[x] = static_cast<uint8_t>(static_cast<int>(std::min(contrast, 255.0f)));
  }
}

void PackRow(uint32_t* __restrict packed, const uint8_t* __restrict pixels, const uint8_t* __restrict contrasts,
             int width, uint8_t threshold) {
  for (int x = 0; x < width; ++x) {
    uint32_t all_bits_if_high = -static_cast<uint32_t>(contrasts[x] > threshold);
    packed[x] = all_bits_if_high & ((1u << kCountShift) + pixels[x]);
  }
}

// From the window sums of high-contrast pixels: their mean, and the square of the pixel's own distance from it when it
// is one of them. Where they are too few the mean is moved out of reach. All without a condition, which would keep the
// compiler from taking several pixels at once.
void MeanRow(float* __restrict means, float* __restrict squares, const uint32_t* __restrict packed_sums,
             const uint32_t* __restrict packed, const uint8_t* __restrict pixels, int width) {
  constexpr int kSumMask = (1 << kCountShift) - 1;
  constexpr float kNotZero = 1e-20f;  // is lost in any count
  for (int x = 0; x < width; ++x) {
    int count = packed_sums[x] >> kCountShift;
    float sum = static_cast<int>(packed_sums[x] & kSumMask);
    float mean = sum / (static_cast<float>(count) * 255 + kNotZero);
    float distance = pixels[x] / 255.0f - mean;
    int minus_one_if_few = (count - kMinContrastPixels) >> 31;
    int one_if_high = packed[x] >> kCountShift;
    means[x] = mean + 4 * static_cast<float>(minus_one_if_few);
    squares[x] = distance * distance * static_cast<float>(one_if_high);
  }
}

void DecideRow(uint8_t* __restrict result, const uint8_t* __restrict pixels, const float* __restrict means,
               const float* __restrict mean_squares, int width) {
  for (int x = 0; x < width; ++x) {
    float threshold = means[x] + 0.5f * std::sqrt(mean_squares[x]);
    bool dark = pixels[x] / 255.0f <= threshold;
    result[x] = (dark | (pixels[x] == 0)) ? 0 : 255;
  }
}

GrayImage ComputeContrast(const GrayImage& image, GrayCounter& counter) {
  GrayImage contrasts(image.Width, image.Height, kUnfilled);
  LocalRangeMap ranges(image, 1);
  for (int y = 0; y < image.Height; ++y) {
    ranges.NextRow();
    ContrastRow(contrasts.Row(y), ranges.Minimum(), ranges.Maximum(), image.Width);
    counter.Add(contrasts.Row(y), image.Width);
  }
  return contrasts;
}

// Black where a pixel is darker than the high-contrast pixels around it, up to half their deviation above their mean.
GrayImage BinarizeByContrast(const GrayImage& image) {
  GrayCounter counter;
  GrayImage result = ComputeContrast(image, counter);
  uint8_t threshold = ImageBinarizer::ComputeOtsuThreshold(counter.Total());

  RecentRows<uint32_t> packed(image.Width, image.Height, 2 * kRadius + 2);
  RecentRows<float> squares(image.Width, image.Height, 2 * kRadius + 2);
  RecentRows<float> means(image.Width, image.Height, kRadius + 1);
  WindowSums<RecentRows<uint32_t>, uint32_t> packed_sums(packed, kRadius);
  WindowMeans mean_squares(squares, kRadius);
  int packed_rows = 0;
  int mean_rows = 0;
  for (int y = 0; y < image.Height; ++y) {
    for (; mean_rows < std::min(y + kRadius + 1, image.Height); ++mean_rows) {
      for (; packed_rows < std::min(mean_rows + kRadius + 1, image.Height); ++packed_rows) {
        PackRow(packed.Row(packed_rows), image.Row(packed_rows), result.Row(packed_rows), image.Width, threshold);
      }
      MeanRow(means.Row(mean_rows), squares.Row(mean_rows), packed_sums.NextRow(), packed.Row(mean_rows),
              image.Row(mean_rows), image.Width);
    }
    DecideRow(result.Row(y), image.Row(y), means.Row(y), mean_squares.NextRow(), image.Width);
  }
  return result;
}

void LevelRow(uint8_t* __restrict thresholds, uint8_t* __restrict binary, const uint8_t* __restrict pixels,
              const float* __restrict means, const uint8_t* __restrict minimum, const uint8_t* __restrict maximum,
              int width) {
  for (int x = 0; x < width; ++x) {
    float range = static_cast<float>((maximum[x] - minimum[x]) * (255 - pixels[x])) / 255;
    float threshold = std::min((means[x] + range) * 0.52f + 0.5f, 255.0f);
    thresholds[x] = static_cast<uint8_t>(static_cast<int>(threshold));
    binary[x] = pixels[x] <= threshold ? 0 : 255;
  }
}

// Binarizes anew, with the thresholds of a reduced image, what its dark blobs of fitting size cover.
void MergeLevel(const GrayImage& level_image, const Level& level, const GrayImage& image, GrayImage& result) {
  if (level_image.IsEmpty()) return;  // that of a picture a few pixels wide
  GrayImage thresholds(level_image.Width, level_image.Height, kUnfilled);
  GrayImage binary(level_image.Width, level_image.Height, kUnfilled);
  WindowMeans means(level_image, kRadius);
  LocalRangeMap ranges(level_image, kRadius);
  for (int y = 0; y < level_image.Height; ++y) {
    ranges.NextRow();
    LevelRow(thresholds.Row(y), binary.Row(y), level_image.Row(y), means.NextRow(), ranges.Minimum(), ranges.Maximum(),
             level_image.Width);
  }

  DarkComponents blobs(binary);
  for (const DarkRun& run : blobs.Runs) {
    int pixel_count = blobs.Components[run.Component].PixelCount;
    if (pixel_count < level.MinPixels || pixel_count > level.MaxPixels) continue;
    const uint8_t* run_thresholds = thresholds.Row(run.Y);
    for (int y = run.Y * level.Scale; y < (run.Y + 1) * level.Scale; ++y) {
      const uint8_t* pixels = image.Row(y);
      uint8_t* row = result.Row(y);
      for (int x = run.Start * level.Scale; x < run.End * level.Scale; ++x) {
        row[x] = pixels[x] > run_thresholds[x / level.Scale] ? 255 : 0;
      }
    }
  }
}

}  // namespace

GrayImage Detect(const GrayImage& image) {
  GrayImage result = BinarizeByContrast(image);
  GrayImage half = GrayImageOps::Halve(image);
  MergeLevel(half, kHalf, image, result);
  MergeLevel(GrayImageOps::Halve(half), kQuarter, image, result);
  return result;
}

}  // namespace tavix::ScaleSpaceDetector
