#include "readers/common/scan_context.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/exception.h"

namespace tavix {
namespace {

// The left half 0, the right half 255.
ScanContext HalfBlack() {
  GrayImage gray(10, 10, 255);
  for (int y = 0; y < 10; ++y) std::fill_n(gray.Row(y), 5, 0);
  return ScanContext({std::move(gray)}, BarCodeReadType::AllSupportedTypes);
}

TEST(ScanContext, PartsDarkFromLightInRectanglesThatReachOutside) {
  ScanContext context = HalfBlack();
  EXPECT_EQ(context.GetRectThreshold({0, 0, 10, 10}), 1);
  EXPECT_EQ(context.GetRectThreshold({5, 0, 5, 10}), 2);
  // All that lies outside is white, and costs no time.
  EXPECT_EQ(context.GetRectThreshold({0, 0, 5, 10}), 2);
  EXPECT_EQ(context.GetRectThreshold({-2'000'000'000, 0, 2'000'000'005, 2'000'000'000}), 1);
  EXPECT_EQ(context.GetRectThreshold({20, 20, 5, 5}), 2);
  EXPECT_EQ(context.GetRectThreshold({3, 3, -5, 5}), 2);
}

TEST(ScanContext, TurnsThePictureInItsFrame) {
  constexpr std::string_view kPixels = "12345678";
  struct Case {
    int32_t Degrees;
    std::string_view Wide, High;  // 4 x 2 and 2 x 4 pixels; dots are white
  };
  for (const Case& c : {Case{0, kPixels, kPixels}, Case{90, ".62..73.", "..5364.."}, Case{180, "87654321", "87654321"},
                        Case{270, ".37..26.", "..4635.."}}) {
    ScanSettings settings;
    settings.Rotation = c.Degrees;
    for (auto [width, expected] : {std::pair{4, c.Wide}, {2, c.High}}) {
      const GrayImage picture(std::vector<uint8_t>(kPixels.begin(), kPixels.end()), width);
      const ScanContext context({picture.Clone(), 300, 200}, BarCodeReadType::AllSupportedTypes, settings);
      ASSERT_EQ(context.GetWidth(), width);
      std::string pixels;
      for (uint8_t gray : context.Gray().Pixels) pixels += gray == 255 ? '.' : static_cast<char>(gray);
      EXPECT_EQ(pixels, expected) << c.Degrees;
      EXPECT_EQ(context.GetHorizontalResolution(), c.Degrees % 180 == 0 ? 300 : 200);
    }
  }
  ScanSettings settings;
  settings.Rotation = 45;
  EXPECT_THROW(ScanContext({GrayImage(4, 4, 0)}, BarCodeReadType::QR, settings), ArgumentException);
}

TEST(ScanContext, ReadsBetweenPixels) {
  ScanContext context = HalfBlack();
  EXPECT_EQ(context.SamplePixel(4, 3), 0);
  EXPECT_EQ(context.SamplePixel(4.25f, 3.5f), 63.75f);
  EXPECT_EQ(context.SamplePixel(-0.5f, 3), 127.5f);
  EXPECT_EQ(context.SamplePixel(-1e30f, 3), 255);
}

}  // namespace
}  // namespace tavix
