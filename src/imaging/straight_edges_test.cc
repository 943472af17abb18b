#include "imaging/straight_edges.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace tavix {
namespace {

// A dark half plane: everything on the right of who walks from `from` in this direction, in degrees clockwise from the
// way to the right.
GrayImage DrawHalfPlane(Vector2 from, double degrees) {
  const double angle = degrees * std::numbers::pi / 180;
  const Vector2 way{std::cos(angle), std::sin(angle)};
  GrayImage image(100, 80);
  for (int y = 0; y < image.Height; ++y) {
    for (int x = 0; x < image.Width; ++x) {
      image.Row(y)[x] = Cross(way, Vector2{x + 0.5, y + 0.5} - from) > 0 ? 40 : 200;
    }
  }
  return image;
}

TEST(StraightEdges, AreFoundAtAnyAngleWithTheDarkOnTheRight) {
  const Vector2 middle{50.3, 40.2};
  for (int degrees = 0; degrees < 360; degrees += 15) {
    const GrayImage image = DrawHalfPlane(middle, degrees);
    const double angle = degrees * std::numbers::pi / 180;
    const Vector2 way{std::cos(angle), std::sin(angle)};
    for (bool is_steep : {true, false}) {
      // At 45 degrees an edge is both.
      if (std::abs(is_steep ? way.Y : way.X) < 0.7) continue;
      const std::vector<StraightEdge> edges =
          is_steep ? FindSteepEdges(image, DarkPixels(image), 30) : FindFlatEdges(image, DarkPixels(image), 30);
      ASSERT_EQ(edges.size(), 1u) << degrees;
      const Vector2 edge = edges[0].End - edges[0].Start;
      EXPECT_GT(Dot(edge, way) / Length(edge), 0.999) << degrees;
      EXPECT_NEAR(Cross(way, edges[0].Start - middle), 0, 1) << degrees;
      EXPECT_NEAR(Cross(way, edges[0].End - middle), 0, 1) << degrees;
      EXPECT_GT(Length(edge), 70) << degrees;
    }
  }
}

TEST(StraightEdges, CurvesAndShortEdgesAreLeftOut) {
  GrayImage disk(100, 100, 200);
  for (int y = 0; y < 100; ++y) {
    for (int x = 0; x < 100; ++x) {
      if (std::hypot(x - 50, y - 50) < 30) disk.Row(y)[x] = 40;
    }
  }
  EXPECT_TRUE(FindSteepEdges(disk, DarkPixels(disk), 30).empty());
  GrayImage square(100, 100, 200);
  for (int y = 40; y < 60; ++y) std::fill_n(square.Row(y) + 40, 20, uint8_t{40});
  EXPECT_EQ(FindSteepEdges(square, DarkPixels(square), 15).size(), 2u);
  EXPECT_TRUE(FindSteepEdges(square, DarkPixels(square), 25).empty());
}

}  // namespace
}  // namespace tavix
