/*
 * Turns gray images into images of 0 and 255, either with one Otsu threshold for the whole picture
 * or with a decision for each pixel from the window around it. The range and mean variants first
 * fill WindowStatistics row by row, then Decide splits the gathered middles and spreads and writes
 * the result over the middles. The contrast and deviation variants compute a threshold for each
 * pixel directly from sliding means. The sliding helpers move down by one row a call, so NextRow
 * has to be called once for each row, from the top.
 */
#include "imaging/image_binarizer.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "imaging/gray_counter.h"
#include "imaging/gray_histogram.h"
#include "imaging/local_range_map.h"
#include "imaging/window_sums.h"

namespace tavix {
namespace {

constexpr uint8_t kBlack = 0;
constexpr uint8_t kWhite = 255;

// What the windows around all pixels say: a gray value that parts dark from light there, and how far the window's
// values are apart.
struct WindowStatistics {
  // Also becomes the result: Decide overwrites it row by row with black and white.
  GrayImage Middles;
  GrayImage Spreads;
  GrayCounter MiddleCounts;
  GrayCounter SpreadCounts;
  int SampleStep;

  explicit WindowStatistics(const GrayImage& image, int sample_step = 1)
      : Middles(image.Width, image.Height, kUnfilled),
        Spreads(image.Width, image.Height, kUnfilled),
        SampleStep(sample_step) {}

  // Needs row y of both images to be filled already. With a step of 4, rows 0, 4, 8 and so on
  // enter the counts, though the statistics are made for all rows. The step must not be 0.
  void CountRow(int y) {
    if (y % SampleStep != 0) return;
    MiddleCounts.Add(Middles.Row(y), Middles.Width);
    SpreadCounts.Add(Spreads.Row(y), Spreads.Width);
  }
};

// Works in place: a middle is read before its result replaces it. With dark_middle 100 and
// flat_spread 20, a pixel of 90 with middle 80 and spread 10 is flat and dark, hence black; a
// pixel of 110 there is white. With spread 50 and middle 120 the same 110 is black, as it lies in
// the lower half. A pixel of 0 is black in any window.
void DecideRow(uint8_t* __restrict middles, const uint8_t* __restrict spreads, const uint8_t* __restrict pixels,
               int width, uint8_t dark_middle, uint8_t flat_spread) {
  for (int x = 0; x < width; ++x) {
    uint8_t pixel = pixels[x];
    uint8_t middle = middles[x];
    bool flat = spreads[x] <= flat_spread;
    bool dark_and_flat = flat & (middle < dark_middle) & (pixel < dark_middle);
    bool lower_half = !flat & (pixel <= middle);
    middles[x] = ((pixel == 0) | dark_and_flat | lower_half) ? kBlack : kWhite;
  }
}

// Black in the lower half of windows with contrast, and in flat windows that are dark as a whole.
GrayImage Decide(const GrayImage& image, WindowStatistics&& statistics) {
  // The thresholds split the windows' middles and spreads, not the pixels. If the middles have no
  // split, dark_middle is 0, no window counts as dark, and flat windows turn white except for
  // pixels of 0.
  int dark_middle = ImageBinarizer::ComputeOtsuThreshold(statistics.MiddleCounts.Total());
  int flat_spread = ImageBinarizer::ComputeOtsuThreshold(statistics.SpreadCounts.Total());
  for (int y = 0; y < image.Height; ++y) {
    DecideRow(statistics.Middles.Row(y), statistics.Spreads.Row(y), image.Row(y), image.Width, dark_middle,
              flat_spread);
  }
  // A member is not moved by itself on return; without std::move the whole image would be copied.
  return std::move(statistics.Middles);
}

void RangeStatisticsRow(uint8_t* __restrict middles, uint8_t* __restrict spreads, const uint8_t* __restrict minimum,
                        const uint8_t* __restrict maximum, int width) {
  for (int x = 0; x < width; ++x) {
    // The sum is computed as int, so 255 + 255 does not wrap. A minimum of 40 and a maximum of 201
    // give the middle 120 and the spread 161.
    middles[x] = (minimum[x] + maximum[x]) / 2;
    spreads[x] = maximum[x] - minimum[x];
  }
}

void MeanStatisticsRow(uint8_t* __restrict middles, uint8_t* __restrict spreads, const float* __restrict means,
                       const uint8_t* __restrict pixels, int width) {
  for (int x = 0; x < width; ++x) {
    int mean = static_cast<int>(means[x] + 0.5f);
    middles[x] = mean;
    // Here the spread is the pixel's own distance from the mean, not the range of the window: a
    // pixel of 60 with a mean of 99.6 gives the middle 100 and the spread 40.
    spreads[x] = std::abs(pixels[x] - mean);
  }
}

// A pixel equal to the threshold becomes black.
void BinarizeRow(uint8_t* __restrict result, const uint8_t* __restrict pixels, int width, uint8_t threshold) {
  for (int x = 0; x < width; ++x) result[x] = pixels[x] <= threshold ? kBlack : kWhite;
}

void BinarizeLocalContrastRow(uint8_t* __restrict result, const uint8_t* __restrict pixels,
                              const float* __restrict means, int width, float factor) {
  for (int x = 0; x < width; ++x) {
    float pixel = pixels[x];
    float mean = means[x];
    float difference = pixel - mean;
    // With mean 150 and factor 0.05, a pixel of 100 has the difference -50 and a threshold of
    // about 141.8, hence black; a pixel of 148 has about 142.9 and stays white although it is
    // darker than the mean. The divisor is 0 only for a pixel of 255 over a mean of 0, and 255 is
    // decided below without the threshold.
    float threshold = mean * std::abs((difference / (255 - difference) - 1) * factor + 1) + 0.5f;
    // 0 never exceeds the threshold; 255 is white whatever the threshold.
    result[x] = ((pixel > threshold) | (pixels[x] == 255)) ? kWhite : kBlack;
  }
}

// Each difference uses the mean around its own pixel, so one row of them serves all windows that
// cover it. A pixel of 10 with mean 8 gives |100 - 64| = 36.
void SquareDifferencesRow(float* __restrict differences, const uint8_t* __restrict pixels,
                          const float* __restrict means, int width) {
  for (int x = 0; x < width; ++x) {
    float pixel = pixels[x];
    differences[x] = std::abs(pixel * pixel - means[x] * means[x]);
  }
}

void BinarizeLocalDeviationRow(uint8_t* __restrict result, const uint8_t* __restrict pixels,
                               const float* __restrict means, const float* __restrict squares, int width,
                               float factor) {
  for (int x = 0; x < width; ++x) {
    // Rounding may leave a sliding sum of nothing but zeros just below 0.
    float deviation = std::sqrt(std::max(squares[x], 0.0f));
    // With factor 0.5 the threshold runs from half the mean at deviation 0 up to the mean itself
    // at 128. Mean 200 and deviation 32 give (0.25 - 1) * 0.5 + 1 = 0.625, hence 125. An even
    // light area thus stays white.
    float threshold = std::abs((deviation / 128 - 1) * factor + 1) * means[x];
    result[x] = threshold >= pixels[x] ? kBlack : kWhite;
  }
}

void CombineRow(uint8_t* __restrict result, const uint8_t* __restrict pixels, int width, uint8_t threshold) {
  constexpr uint8_t kNearlyWhite = 249;
  for (int x = 0; x < width; ++x) {
    // Dark pixels become black whatever the local result; those above the threshold keep it. The
    // check for nearly white comes last and so wins even over a threshold of 250 or more.
    uint8_t combined = pixels[x] <= threshold ? kBlack : result[x];
    result[x] = pixels[x] > kNearlyWhite ? kWhite : combined;
  }
}

}  // namespace

namespace ImageBinarizer {

// A histogram without a split gives 0, with which Binarize blackens just the pixels of 0.
int ComputeOtsuThreshold(std::span<const int32_t> histogram) { return FindSplit(histogram).value_or(0); }

uint8_t GetOtsuThreshold(const GrayImage& image) { return ComputeOtsuThreshold(LocalRangeMap::GetHistogram(image)); }

GrayImage Binarize(const GrayImage& image, uint8_t threshold) {
  GrayImage result(image.Width, image.Height, kUnfilled);
  for (int y = 0; y < image.Height; ++y) BinarizeRow(result.Row(y), image.Row(y), image.Width, threshold);
  return result;
}

GrayImage BinarizeOtsu(const GrayImage& image) { return Binarize(image, GetOtsuThreshold(image)); }

GrayImage BinarizeLocalRange(const GrayImage& image, int radius, int sample_step) {
  WindowStatistics statistics(image, sample_step);
  LocalRangeMap ranges(image, radius);
  for (int y = 0; y < image.Height; ++y) {
    // Moves the window to row y; the minimum and maximum read below belong to that row.
    ranges.NextRow();
    RangeStatisticsRow(statistics.Middles.Row(y), statistics.Spreads.Row(y), ranges.Minimum(), ranges.Maximum(),
                       image.Width);
    statistics.CountRow(y);
  }
  return Decide(image, std::move(statistics));
}

GrayImage BinarizeLocalMean(const GrayImage& image, int radius) {
  WindowStatistics statistics(image);
  WindowMeans means(image, radius);
  for (int y = 0; y < image.Height; ++y) {
    MeanStatisticsRow(statistics.Middles.Row(y), statistics.Spreads.Row(y), means.NextRow(), image.Row(y), image.Width);
    statistics.CountRow(y);
  }
  return Decide(image, std::move(statistics));
}

GrayImage BinarizeLocalContrast(const GrayImage& image, float factor, int radius) {
  GrayImage result(image.Width, image.Height, kUnfilled);
  WindowMeans means(image, radius);
  for (int y = 0; y < image.Height; ++y) {
    BinarizeLocalContrastRow(result.Row(y), image.Row(y), means.NextRow(), image.Width, factor);
  }
  return result;
}

GrayImage BinarizeLocalDeviation(const GrayImage& image, int radius, float factor) {
  GrayImage result(image.Width, image.Height, kUnfilled);
  WindowMeans means(image, radius);
  // The first pass runs ahead of the second, which needs the differences of all rows in its window.
  int ahead = std::min(radius, image.Height);
  // Holds rows y to y + ahead: the means of row y are still needed when those of row y + ahead
  // have been made.
  RecentRows<float> recent_means(image.Width, image.Height, ahead + 1);
  // A window spans 2 * ahead + 1 rows; the extra one leaves room for the row that has just left
  // it.
  RecentRows<float> differences(image.Width, image.Height, 2 * ahead + 2);
  // Set up while the buffer has no rows yet, so its NextRow may be called only after the rows of
  // that window have been made.
  WindowMeans squares(differences, radius);
  for (int y = 0, made = 0; y < image.Height; ++y) {
    // With radius 7 and 100 rows, y = 0 makes rows 0 to 7, each later y one more, and from y = 93
    // on there is none left to make.
    for (; made < std::min(y + ahead + 1, image.Height); ++made) {
      std::copy_n(means.NextRow(), image.Width, recent_means.Row(made));
      SquareDifferencesRow(differences.Row(made), image.Row(made), recent_means.Row(made), image.Width);
    }
    BinarizeLocalDeviationRow(result.Row(y), image.Row(y), recent_means.Row(y), squares.NextRow(), image.Width, factor);
  }
  return result;
}

GrayImage BinarizeCombined(const GrayImage& image) {
  // Taken from the gray image, as the local result holds nothing but black and white.
  uint8_t threshold = GetOtsuThreshold(image);
  GrayImage result = BinarizeLocalDeviation(image, 7, 0.5f);
  for (int y = 0; y < image.Height; ++y) CombineRow(result.Row(y), image.Row(y), image.Width, threshold);
  return result;
}

}  // namespace ImageBinarizer

GrayImage OtsuFilter(const GrayImage& image) { return ImageBinarizer::BinarizeOtsu(image); }

GrayImage LocalContrastFilter(const GrayImage& image) {
  return ImageBinarizer::BinarizeLocalContrast(image, 0.05f, 22);
}

}  // namespace tavix
