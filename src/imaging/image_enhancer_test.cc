#include "imaging/image_enhancer.h"

#include <gmock/gmock.h>

#include <cmath>

#include "imaging/local_range_map.h"
#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

using testing::Each;

// Spreads the values over 0 to 255.
std::vector<int> Normalize(std::vector<int> values) {
  auto [least, greatest] = std::ranges::minmax(values);
  if (greatest > least) {
    for (int& value : values) value = (value - least) * 255 / (greatest - least);
  }
  return values;
}

// Half the Laplacian, stretched, taken from the image, stretched again and cut at the ends.
GrayImage SharpenLiterally(const GrayImage& image) {
  constexpr int kWeights[3][3] = {{1, 2, 1}, {2, -12, 2}, {1, 2, 1}};
  std::vector<int> responses;
  for (int y = 0; y < image.Height; ++y) {
    for (int x = 0; x < image.Width; ++x) {
      int sum = 0;
      for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
          sum += kWeights[row][column] * image.GetPixelOrWhite(x + column - 1, y + row - 1);
        }
      }
      responses.push_back(static_cast<int>(sum * 0.5f + 0.5f));
    }
  }
  responses = Normalize(responses);
  for (size_t i = 0; i < responses.size(); ++i) responses[i] = image.Pixels[i] - responses[i];
  responses = Normalize(responses);

  GrayImage result(image.Width, image.Height);
  std::copy(responses.begin(), responses.end(), result.Pixels.begin());
  auto stretch = LocalRangeMap::ContrastStretch(LocalRangeMap::GetHistogram(result), 0.03f);
  for (uint8_t& pixel : result.Pixels) pixel = stretch[pixel];
  return result;
}

TEST(ImageEnhancer, SharpensAsIfStepByStep) {
  for (const GrayImage& image : RandomImages()) {
    if (image.Pixels.size() > 4) {
      EXPECT_EQ(ImageEnhancer::Sharpen(image).Pixels, SharpenLiterally(image).Pixels);
    }
  }
  // Where nothing varies there is nothing to sharpen.
  EXPECT_THAT(ImageEnhancer::Sharpen(GrayImage(5, 5, 255)).Pixels, Each(255));
  EXPECT_THAT(ImageEnhancer::Sharpen(GrayImage(2, 2, 70)).Pixels, Each(70));
  EXPECT_TRUE(ImageEnhancer::Sharpen(GrayImage()).IsEmpty());
}

// Bars of a fifth of the paper's light, the right half in a shadow that leaves a quarter of it.
TEST(ImageEnhancer, EvensTheLightOnBothSidesOfAShadow) {
  const GrayImage bars = MakeImage(200, 30, [](int x, int) { return (x % 10 < 2 ? 40 : 200) / (x < 100 ? 1 : 4); });
  const GrayImage even = ImageEnhancer::EvenLight(bars, 8);
  for (int x = 30; x < 70; ++x) EXPECT_EQ(even.Row(15)[x], even.Row(15)[x + 100]) << x;
  EXPECT_EQ(5 * even.Row(15)[30], even.Row(15)[35]);
}

TEST(ImageEnhancer, MeasuresCrowdedGrayValues) {
  // Pairs of bins with 20, 9, 61 and 10 of 100 pixels: 10 are just enough.
  std::vector<int32_t> histogram = {15, 5, 0, 9, 61, 0, 5, 5};
  EXPECT_FLOAT_EQ(ImageEnhancer::GetPeakMassFraction(histogram), 0.91f);
  EXPECT_TRUE(std::isnan(ImageEnhancer::GetPeakMassFraction({})));

  EXPECT_TRUE(ImageEnhancer::IsSpreadHistogram(MakeImage(256, 4, [](int x, int) { return x; })));
  EXPECT_FALSE(ImageEnhancer::IsSpreadHistogram(GrayImage(9, 9, 120)));
  EXPECT_FALSE(ImageEnhancer::IsSpreadHistogram(GrayImage()));
}

}  // namespace
}  // namespace tavix
