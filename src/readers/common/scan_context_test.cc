#include "readers/common/scan_context.h"

#include <gtest/gtest.h>

#include <algorithm>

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

TEST(ScanContext, ReadsBetweenPixels) {
  ScanContext context = HalfBlack();
  EXPECT_EQ(context.SamplePixel(4, 3), 0);
  EXPECT_EQ(context.SamplePixel(4.25f, 3.5f), 63.75f);
  EXPECT_EQ(context.SamplePixel(-0.5f, 3), 127.5f);
  EXPECT_EQ(context.SamplePixel(-1e30f, 3), 255);
}

}  // namespace
}  // namespace tavix
