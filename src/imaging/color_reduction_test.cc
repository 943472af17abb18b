#include "imaging/color_reduction.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace tavix {
namespace {

TEST(ColorReduction, PaintsDarkColorsBlack) {
  struct Case {
    std::vector<uint32_t> colors;
    std::vector<uint32_t> painted;
  };
  constexpr uint32_t kBlack = 0xFF000000;
  constexpr uint32_t kWhite = 0xFFFFFFFF;
  for (const Case& c : {Case{{0xFF000080, 0xFFFFFF00}, {kBlack, kWhite}},  // lightness 60 and 120, the limit is 81
                        Case{{0xFF999999, 0xFF9A9A9A}, {0xFF999999, 0xFF9A9A9A}},  // neither is dark beside the other
                        Case{{0xFF102030, 0xFF102030}, {0xFF102030, 0xFF102030}},  // one colour alone
                        Case{{0xFFFF0000, 0xFF00FF00}, {0xFFFF0000, 0xFF00FF00}}}) {  // equally light
    canvas::Bitmap bitmap(40, 10);
    for (int y = 0; y < 10; ++y) {
      for (int x = 0; x < 40; ++x) bitmap.SetColor(x, y, c.colors[x / 3 % 2]);
    }
    canvas::Bitmap result = ReduceToBlackAndWhite(std::move(bitmap), 5);
    for (int x = 0; x < 40; ++x) EXPECT_EQ(result.GetColor(x, 5), c.painted[x / 3 % 2]) << std::hex << c.colors[0];
  }
}

TEST(ColorReduction, PartsNoisyColors) {
  std::mt19937 random(5);
  auto noise = [&] { return static_cast<uint32_t>(random() % 60); };
  canvas::Bitmap bitmap(60, 60);
  for (int y = 0; y < 60; ++y) {
    for (int x = 0; x < 60; ++x) {
      uint32_t ground = x / 7 % 2 ? 0xFFC3C3C3 : 0xFF000000;
      bitmap.SetColor(x, y, ground + (noise() << 16) + (noise() << 8) + noise());
    }
  }
  canvas::Bitmap result = ReduceToBlackAndWhite(std::move(bitmap), 5);
  for (int y = 0; y < 60; ++y) {
    for (int x = 0; x < 60; ++x) ASSERT_EQ(result.GetColor(x, y), x / 7 % 2 ? 0xFFFFFFFF : 0xFF000000) << x;
  }
}

}  // namespace
}  // namespace tavix
