/*
 * Checks the binarizers against slow, literal versions of their rules that look through each
 * pixel's window anew. GetRanges or GetMeans fills a WindowValues, which DecideLiterally turns
 * into black and white; the contrast and deviation rules have a literal version each. Results must
 * agree pixel for pixel on random images at several radii. Hand-made histograms and images cover
 * thresholds, specks and empty input.
 */
#include "imaging/image_binarizer.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>
#include <span>

#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

using testing::Each;
using testing::ElementsAre;

// For each pixel, the gray level its window is judged by and the contrast found there.
struct WindowValues {
  GrayImage Middles;
  GrayImage Spreads;
};

// Both methods that let the image decide what contrast is share this rule.
GrayImage DecideLiterally(const GrayImage& image, const WindowValues& windows) {
  // Both limits are Otsu thresholds of the window planes, not of the image itself, so they change
  // with the radius.
  int dark = ImageBinarizer::GetOtsuThreshold(windows.Middles);
  int flat = ImageBinarizer::GetOtsuThreshold(windows.Spreads);
  return MakeImage(image.Width, image.Height, [&](int x, int y) {
    int pixel = image.Row(y)[x];
    int middle = windows.Middles.Row(y)[x];
    int spread = windows.Spreads.Row(y)[x];
    // With dark 100 and flat 20, a pixel of 90 with a middle of 120 is black at a spread of 50 but
    // white at 10, where the middle would have to be below 100 as well.
    bool black = pixel == 0 || (pixel <= middle && spread > flat) || (middle < dark && pixel < dark && spread <= flat);
    return black ? 0 : 255;
  });
}

WindowValues GetRanges(const GrayImage& image, int radius) {
  auto least = [&](int x, int y) { return int{std::ranges::min(GetWindow(image, x, y, radius))}; };
  auto greatest = [&](int x, int y) { return int{std::ranges::max(GetWindow(image, x, y, radius))}; };
  return {MakeImage(image.Width, image.Height, [&](int x, int y) { return (least(x, y) + greatest(x, y)) / 2; }),
          MakeImage(image.Width, image.Height, [&](int x, int y) { return greatest(x, y) - least(x, y); })};
}

WindowValues GetMeans(const GrayImage& image, int radius) {
  auto mean = [&](int x, int y) { return static_cast<int>(GetWindowMean(image, x, y, radius) + 0.5f); };
  return {MakeImage(image.Width, image.Height, mean),
          MakeImage(image.Width, image.Height, [&](int x, int y) { return std::abs(image.Row(y)[x] - mean(x, y)); })};
}

GrayImage BinarizeContrastLiterally(const GrayImage& image, float factor, int radius) {
  return MakeImage(image.Width, image.Height, [&](int x, int y) {
    float pixel = image.Row(y)[x];
    // Past this line the pixel is at most 254 and the mean at least 0, so the divisor 255 -
    // difference is at least 1.
    if (pixel == 0 || pixel == 255) return static_cast<int>(pixel);
    float mean = GetWindowMean(image, x, y, radius);
    float difference = pixel - mean;
    // At factor 0.05 a pixel equal to its mean of 120 meets 120 * 0.95 + 0.5 = 114.5 and turns
    // white; a pixel of 100 meets about 114.1 and turns black.
    float threshold = mean * std::abs((difference / (255 - difference) - 1) * factor + 1) + 0.5f;
    return pixel > std::min(threshold, 255.0f) ? 255 : 0;
  });
}

GrayImage BinarizeDeviationLiterally(const GrayImage& image, int radius, float factor) {
  FloatImage squares(image.Width, image.Height);
  for (int y = 0; y < image.Height; ++y) {
    for (int x = 0; x < image.Width; ++x) {
      float pixel = image.Row(y)[x];
      float mean = GetWindowMean(image, x, y, radius);
      // Each pixel is measured against the mean of its own window. These values are averaged over
      // a window again below, so a result depends on pixels up to twice the radius away.
      squares.Row(y)[x] = std::abs(pixel * pixel - mean * mean);
    }
  }
  return MakeImage(image.Width, image.Height, [&](int x, int y) {
    float deviation = static_cast<float>(std::sqrt(static_cast<double>(GetWindowMean(squares, x, y, radius))));
    // At factor 0.5 and a mean of 200 the threshold is 100 for deviation 0, 150 for 64 and 200 for
    // 128.
    float threshold = std::abs((deviation / 128 - 1) * factor + 1) * GetWindowMean(image, x, y, radius);
    return threshold >= image.Row(y)[x] ? 0 : 255;
  });
}

TEST(ImageBinarizer, LocalMethodsFollowTheirWindows) {
  for (const GrayImage& image : RandomImages()) {
    for (int radius : {0, 1, 5, 7, 40}) {
      SCOPED_TRACE(testing::Message() << image.Width << " x " << image.Height << ", radius " << radius);
      EXPECT_EQ(ImageBinarizer::BinarizeLocalRange(image, radius).Pixels,
                DecideLiterally(image, GetRanges(image, radius)).Pixels);
      EXPECT_EQ(ImageBinarizer::BinarizeLocalMean(image, radius).Pixels,
                DecideLiterally(image, GetMeans(image, radius)).Pixels);
      EXPECT_EQ(ImageBinarizer::BinarizeLocalContrast(image, 0.05f, radius).Pixels,
                BinarizeContrastLiterally(image, 0.05f, radius).Pixels);
      EXPECT_EQ(ImageBinarizer::BinarizeLocalDeviation(image, radius, 0.5f).Pixels,
                BinarizeDeviationLiterally(image, radius, 0.5f).Pixels);
    }
  }
}

TEST(ImageBinarizer, BlackStaysBlackBelowFaintAndBrightSpecks) {
  std::mt19937 random(1);
  GrayImage image = MakeImage(300, 200, [&](int, int y) {
    uint32_t number = random();
    return y < 100 && number % 256 == 0 ? number >> (number & 256 ? 24 : 30) : 0;
  });
  GrayImage result = ImageBinarizer::BinarizeLocalDeviation(image, 7, 0.5f);
  // Two window passes of radius 7 reach 14 rows, so from row 120 on no speck counts. A sum carried
  // down the rows with a remainder below zero would push the threshold under 0 and show up as
  // white.
  EXPECT_THAT(std::span(result.Row(120), 80 * 300), Each(0));
}

TEST(ImageBinarizer, OtsuSplitsBehindTheDarkClass) {
  struct Case {
    std::vector<int32_t> histogram;
    int split;
  };
  // Multiplied, the two counts of the last case give 1.8 * 10^15, far more than 32 bits hold.
  for (const Case& c : {
           Case{{}, 0},
           Case{{0, 0, 7}, 0},        // one value is no two classes
           Case{{0, 5, 0, 0, 5}, 1},  // of the equal splits 1, 2 and 3 the first
           Case{{4, 4, 0, 0, 0, 4, 4}, 1},
           Case{{0, 0, 30'000'000, 0, 60'000'000}, 2},
       }) {
    EXPECT_EQ(ImageBinarizer::ComputeOtsuThreshold(c.histogram), c.split);
  }
  std::vector<int32_t> long_histogram(1000);
  long_histogram[300] = long_histogram[900] = 1;
  EXPECT_EQ(ImageBinarizer::ComputeOtsuThreshold(long_histogram), 300);
}

TEST(ImageBinarizer, OtsuOfAlmostWhiteScansIsNotMisledByTheirSize) {
  GrayHistogram histogram{};
  histogram[40] = 1'000'000;
  // 250 * 30 million is 7.5 billion, so sums of gray values need more than 32 bits.
  histogram[250] = 30'000'000;
  EXPECT_EQ(ImageBinarizer::ComputeOtsuThreshold(histogram), 40);
}

TEST(ImageBinarizer, PartsTwoGrayLevels) {
  GrayImage image = MakeImage(4, 2, [](int x, int) { return x < 2 ? 90 : 140; });
  EXPECT_EQ(ImageBinarizer::GetOtsuThreshold(image), 90);
  EXPECT_THAT(ImageBinarizer::BinarizeOtsu(image).Pixels, ElementsAre(0, 0, 255, 255, 0, 0, 255, 255));

  // A single level gives threshold 0: 77 lies above it and turns white, while 0 is still at it.
  EXPECT_THAT(ImageBinarizer::BinarizeOtsu(GrayImage(3, 3, 77)).Pixels, Each(255));
  EXPECT_THAT(ImageBinarizer::BinarizeOtsu(GrayImage(3, 3, 0)).Pixels, Each(0));
}

TEST(ImageBinarizer, CombinedIsWhiteWhereBothMethodsAreAndNearWhite) {
  GrayImage image = MakeRandomImage(67, 45);
  GrayImage global = ImageBinarizer::BinarizeOtsu(image);
  // Radius and factor have to match those BinarizeCombined works with, or the comparison fails.
  GrayImage local = ImageBinarizer::BinarizeLocalDeviation(image, 7, 0.5f);
  GrayImage combined = ImageBinarizer::BinarizeCombined(image);
  for (size_t i = 0; i < image.Pixels.size(); ++i) {
    bool white = image.Pixels[i] > 249 || (global.Pixels[i] == 255 && local.Pixels[i] == 255);
    ASSERT_EQ(combined.Pixels[i], white ? 255 : 0) << "gray " << int{image.Pixels[i]};
  }
}

TEST(ImageBinarizer, EmptyImagesStayEmpty) {
  GrayImage empty;
  EXPECT_TRUE(ImageBinarizer::BinarizeOtsu(empty).IsEmpty());
  EXPECT_TRUE(ImageBinarizer::BinarizeLocalRange(empty, 5).IsEmpty());
  EXPECT_TRUE(ImageBinarizer::BinarizeLocalMean(empty, 5).IsEmpty());
  EXPECT_TRUE(ImageBinarizer::BinarizeCombined(empty).IsEmpty());
}

}  // namespace
}  // namespace tavix
