#include "imaging/dark_components.h"

#include <gtest/gtest.h>

#include "imaging/region_grower.h"
#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

TEST(DarkComponents, AreTheRegionsThatGrowingFinds) {
  std::vector<GrayImage> images;
  for (int threshold : {40, 100, 128, 170}) {
    // Noise gives tangled regions that join late; the share of dark pixels decides how far they reach.
    GrayImage noise = MakeRandomImage(61, 47, 1);
    images.push_back(MakeImage(61, 47, [&](int x, int y) { return noise.Row(y)[x] < threshold ? 0 : 255; }));
  }
  images.push_back(GrayImage(5, 4, 0));
  images.push_back(GrayImage(5, 4, 255));
  images.push_back(GrayImage());
  for (const GrayImage& image : images) {
    DarkComponents found(image);
    GrayImage mask = image.Clone();
    size_t index = 0;
    for (int y = 0; y < image.Height; ++y) {
      for (int x = 0; x < image.Width; ++x) {
        if (mask.Row(y)[x] != 0) continue;
        mask.Row(y)[x] = 1;
        Point seed{x, y};
        std::vector<Point> region;
        RegionGrower::Grow(mask, {&seed, 1}, RegionGrower::Neighbours::Eight, &region, SIZE_MAX);
        ASSERT_LT(index, found.Components.size());
        const DarkComponent& component = found.Components[index];
        EXPECT_EQ(component.PixelCount, static_cast<int>(region.size()));
        auto [left, right] =
            std::minmax_element(region.begin(), region.end(), [](Point a, Point b) { return a.X < b.X; });
        auto [top, bottom] =
            std::minmax_element(region.begin(), region.end(), [](Point a, Point b) { return a.Y < b.Y; });
        EXPECT_EQ(component.GetBounds(), (Rectangle{left->X, top->Y, right->X - left->X + 1, bottom->Y - top->Y + 1}));
        ++index;
      }
    }
    EXPECT_EQ(index, found.Components.size());
    for (const DarkRun& run : found.Runs) {
      const DarkComponent& component = found.Components[run.Component];
      EXPECT_TRUE(component.Left <= run.Start && run.End <= component.Right && run.Y < component.Bottom);
    }
  }
}

}  // namespace
}  // namespace tavix
