#include "imaging/local_range_map.h"

#include <gmock/gmock.h>

#include "imaging/window_sums.h"
#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

using testing::ElementsAre;

TEST(LocalRangeMap, GivesTheRangeOfEveryClippedWindow) {
  for (const GrayImage& image : RandomImages()) {
    for (int radius : {0, 1, 2, 5, 11, 30, 100}) {
      LocalRangeMap ranges(image, radius);
      for (int y = 0; y < image.Height; ++y) {
        ranges.NextRow();
        for (int x = 0; x < image.Width; ++x) {
          std::vector<uint8_t> window = GetWindow(image, x, y, radius);
          auto [least, greatest] = std::minmax_element(window.begin(), window.end());
          ASSERT_EQ(ranges.Minimum()[x], *least) << "radius " << radius << " at " << x << ", " << y;
          ASSERT_EQ(ranges.Maximum()[x], *greatest) << "radius " << radius << " at " << x << ", " << y;
        }
      }
    }
  }
}

TEST(WindowMeans, GiveTheMeanOfEveryClippedWindow) {
  for (const GrayImage& image : RandomImages()) {
    for (int radius : {0, 1, 2, 7, 30, 100}) {
      WindowMeans means(image, radius);
      for (int y = 0; y < image.Height; ++y) {
        const float* row = means.NextRow();
        for (int x = 0; x < image.Width; ++x) {
          ASSERT_EQ(row[x], GetWindowMean(image, x, y, radius)) << "radius " << radius << " at " << x << ", " << y;
        }
      }
    }
  }
}

TEST(WindowMeans, StayExactInTheFarCornerOfALargeImage) {
  // Together the pixels are far more than single precision can count.
  GrayImage image(5000, 5000, 255);
  image.Row(4998)[4999] = 155;
  WindowMeans means(image, 1);
  const float* row = nullptr;
  for (int y = 0; y < image.Height; ++y) row = means.NextRow();
  EXPECT_EQ(row[4997], 255);
  EXPECT_EQ(row[4999], 230);
}

TEST(LocalRangeMap, RegionHistogramReachesToTheEdgesWhenItPokesOut) {
  GrayImage image = MakeImage(100, 100, [](int x, int y) { return y < 50 ? x : 200; });
  EXPECT_EQ(LocalRangeMap::GetRegionHistogram(image, {10, 45, 5, 10})[12], 5);
  EXPECT_EQ(LocalRangeMap::GetRegionHistogram(image, {-5, 0, 10, 10})[99], 50);
  EXPECT_EQ(LocalRangeMap::GetRegionHistogram(image, {90, 90, 11, 1})[200], 100);
  EXPECT_EQ(LocalRangeMap::GetRegionHistogram(image, {100, 0, 5, 5}), GrayHistogram{});
}

TEST(LocalRangeMap, StretchesBetweenTheCutEnds) {
  GrayHistogram histogram{};
  histogram[10] = 1;
  histogram[50] = 49;
  histogram[100] = 49;
  histogram[250] = 1;
  std::array<uint8_t, 256> stretch = LocalRangeMap::ContrastStretch(histogram, 0.03f);
  EXPECT_THAT((std::array{stretch[10], stretch[50], stretch[75], stretch[100], stretch[250]}),
              ElementsAre(0, 0, 127, 255, 255));

  // Black and white ends that are large enough stay where they are, and so does a single value.
  histogram = {};
  histogram[0] = histogram[255] = 3;
  histogram[77] = 94;
  EXPECT_EQ(LocalRangeMap::ContrastStretch(histogram, 0.03f)[77], 77);
  histogram = {};
  histogram[77] = 100;
  EXPECT_EQ(LocalRangeMap::ContrastStretch(histogram, 0.03f)[77], 77);
}

TEST(LocalRangeMap, BringsNumbersToGrayValues) {
  FloatImage image(5, 1);
  image.Pixels = {-100, 0, 50, 100, 300};
  // 100 levels of 4: 0, 25, 37, 50 and 99; one pixel is cut off at either end, which keeps the range.
  EXPECT_THAT(LocalRangeMap::StretchFloatToGray(image, 100, 0.03f).Pixels, ElementsAre(0, 64, 95, 128, 255));
  EXPECT_THAT(LocalRangeMap::NormalizeFloat(image).Pixels, ElementsAre(0, 63.75f, 95.625f, 127.5f, 255));

  image.Pixels = {300, 300, 300, 300, 300};
  EXPECT_THAT(LocalRangeMap::StretchFloatToGray(image, 100, 0.03f).Pixels, ElementsAre(255, 255, 255, 255, 255));
  EXPECT_THAT(LocalRangeMap::NormalizeFloat(image).Pixels, ElementsAre(300, 300, 300, 300, 300));
  EXPECT_THROW(LocalRangeMap::NormalizeFloat(FloatImage()), IndexOutOfRangeException);
}

}  // namespace
}  // namespace tavix
