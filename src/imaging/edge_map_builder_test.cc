#include "imaging/edge_map_builder.h"

#include <gmock/gmock.h>

#include <cmath>

#include "imaging/geometry.h"
#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

using testing::Each;

// The neighbour on one side of a pixel; the other one lies opposite.
constexpr Point kNeighbours[4] = {{0, -1}, {1, -1}, {1, 0}, {-1, -1}};

struct PixelResponse {
  std::array<int, 4> Directions;
  int Strength;
};

PixelResponse Respond(const GrayImage& image, int x, int y) {
  std::array<int, 4> sums;
  int pixel = image.Row(y)[x];
  for (int i = 0; i < 4; ++i) {
    auto [right, down] = kNeighbours[i];
    sums[i] = std::abs(image.GetPixelOrWhite(x + right, y + down) - pixel) +
              std::abs(image.GetPixelOrWhite(x - right, y - down) - pixel);
  }
  int greatest = *std::max_element(sums.begin(), sums.end());
  PixelResponse response{sums, greatest > 10 ? 255 : greatest};
  for (int i = 0; i < 4; ++i) response.Directions[i] -= std::min(sums[i], sums[i ^ 2]);
  return response;
}

TEST(EdgeMapBuilder, SumsThePixelsOfEachCell) {
  for (const GrayImage& image : RandomImages()) {
    FloatImage planes[5];
    for (FloatImage& plane : planes) plane = FloatImage((image.Width + 4) / 5, (image.Height + 4) / 5);
    for (int y = 0; y < image.Height; ++y) {
      for (int x = 0; x < image.Width; ++x) {
        PixelResponse response = Respond(image, x, y);
        for (int i = 0; i < 4; ++i) planes[i].Row(y / 5)[x / 5] += response.Directions[i];
        planes[4].Row(y / 5)[x / 5] += response.Strength;
      }
    }
    OrientationMaps maps = EdgeMapBuilder::Build(image);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(maps.Planes[i].Pixels, planes[i].Pixels) << "direction " << i;
    EXPECT_EQ(maps.Strength.Pixels, planes[4].Pixels);
  }
}

TEST(EdgeMapBuilder, SeesOnlyWhatDiffersFromWhite) {
  EXPECT_THAT(EdgeMapBuilder::Build(GrayImage(12, 7, 255)).Strength.Pixels, Each(0));
  EXPECT_TRUE(EdgeMapBuilder::Build(GrayImage()).Strength.IsEmpty());
  EXPECT_THROW(EdgeMapBuilder::BuildOrientationField(EdgeMapBuilder::Build(GrayImage())), IndexOutOfRangeException);
}

// A disc of 200 pixels filled with bars.
struct Disc {
  int X, Y;       // its center
  double Angle;   // in which the gray values change, clockwise from right
  int Direction;  // the same in the maps
};
constexpr Disc kDiscs[] = {{200, 200, 0, 2}, {600, 200, kPi / 4, 3}, {200, 600, kPi / 2, 0}, {600, 600, -kPi / 4, 1}};

// White with faint noise, and the discs.
const GrayImage& Discs() {
  static const GrayImage image = [] {
    GrayImage noise = MakeRandomImage(800, 800, 1);
    return MakeImage(800, 800, [&](int x, int y) {
      int gray = 230 + noise.Row(y)[x] / 64;
      for (const Disc& disc : kDiscs) {
        double right = x - disc.X;
        double down = y - disc.Y;
        double position = right * std::cos(disc.Angle) + down * std::sin(disc.Angle);
        if (std::hypot(right, down) < 100 && std::sin(position / 2) > 0) gray -= 210;
      }
      return gray;
    });
  }();
  return image;
}

TEST(EdgeMapBuilder, FieldSinglesOutBarsAndTheirDirection) {
  OrientationField field = EdgeMapBuilder::BuildOrientationField(EdgeMapBuilder::Build(Discs()));
  for (int y = 0; y < field.Score.Height; ++y) {
    for (int x = 0; x < field.Score.Width; ++x) {
      SCOPED_TRACE(testing::Message() << "cell " << x << ", " << y);
      const Disc& disc = kDiscs[x / 80 + 2 * (y / 80)];
      double distance = std::hypot(x * 5 - disc.X, y * 5 - disc.Y);
      bool inside = distance < 75;
      if (!inside && distance < 150) continue;
      ASSERT_EQ(field.Candidates.Row(y)[x], inside ? 0 : 255);
      if (!inside) continue;
      for (int other = 0; other < 4; ++other) {
        ASSERT_GE(field.Directions[disc.Direction].Row(y)[x], field.Directions[other].Row(y)[x]);
      }
    }
  }
}

TEST(EdgeMapBuilder, TakesEveryCellOfASmallImageFullOfBars) {
  GrayImage image = MakeImage(200, 100, [](int x, int) { return x / 4 % 2 ? 255 : 0; });
  EXPECT_THAT(EdgeMapBuilder::BuildOrientationField(EdgeMapBuilder::Build(image)).Candidates.Pixels, Each(0));
}

TEST(OrientationMaps, FindTheRectanglesAroundBars) {
  std::vector<Rectangle> regions = EdgeMapBuilder::Build(Discs()).FindRegions(800, 800);
  ASSERT_EQ(regions.size(), 4u);
  for (const Rectangle& region : regions) {
    const Disc& disc = kDiscs[region.X / 400 + 2 * (region.Y / 400)];
    EXPECT_NEAR(region.X, disc.X - 100, 30);
    EXPECT_NEAR(region.Y, disc.Y - 100, 30);
    EXPECT_NEAR(region.Right(), disc.X + 100, 30);
    EXPECT_NEAR(region.Bottom(), disc.Y + 100, 30);
  }
  EXPECT_TRUE(OrientationMaps().FindRegions(0, 0).empty());
}

}  // namespace
}  // namespace tavix
