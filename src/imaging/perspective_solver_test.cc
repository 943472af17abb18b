#include "imaging/perspective_solver.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "imaging/geometry.h"

namespace tavix {
namespace {

using testing::Each;
using testing::ElementsAre;

constexpr QuadrilateralF kSquare = {{{0, 0}, {10, 0}, {10, 10}, {0, 10}}};

TEST(PerspectiveSolver, TakesCornersToCorners) {
  // A symbol as a camera sees it, one that leaves the image, and a plain turn.
  for (const QuadrilateralF& quad : {QuadrilateralF{{{120, 80}, {910, 140}, {870, 930}, {60, 700}}},
                                     QuadrilateralF{{{-30, -5}, {4000, 12}, {3000, 2900}, {5, 2500}}},
                                     QuadrilateralF{{{5, 0}, {10, 5}, {5, 10}, {0, 5}}}}) {
    ProjectiveTransform transform = PerspectiveSolver::Solve(kSquare, quad);
    for (int i = 0; i < 4; ++i) {
      EXPECT_NEAR(transform.MapPoint(kSquare[i]).X, quad[i].X, 1e-3);
      EXPECT_NEAR(transform.MapPoint(kSquare[i]).Y, quad[i].Y, 1e-3);
    }
    // Perspective keeps lines and so the crossing of the diagonals.
    PointF crossing;
    Geometry::Intersect(Geometry::GetLine(quad[0], quad[2]), Geometry::GetLine(quad[1], quad[3]), crossing);
    EXPECT_NEAR(transform.MapPoint(PointF{5, 5}).X, crossing.X, 0.01);
  }
}

TEST(PerspectiveSolver, PutsPointsOutsideWhenCornersHaveNoArea) {
  ProjectiveTransform transform = PerspectiveSolver::Solve({{{0, 0}, {5, 0}, {10, 0}, {15, 0}}}, kSquare);
  EXPECT_LT(transform.MapPoint(Point{5, 5}).X, 0);
  GrayImage image(10, 10);
  EXPECT_THAT(PerspectiveSolver::WarpQuadBilinear(image, {1, 5}, kSquare, 200).Pixels, Each(200));
}

TEST(PerspectiveSolver, WarpsImages) {
  GrayImage image(std::vector<uint8_t>{0, 100, 200, 40, 140, 240}, 3);
  QuadrilateralF all = {{{0, 0}, {2, 0}, {2, 1}, {0, 1}}};
  EXPECT_THAT(PerspectiveSolver::WarpQuadNearest(image, {3, 2}, all, 255).Pixels,
              ElementsAre(0, 100, 200, 40, 140, 240));
  // A quarter turn, and half a pixel to the right: the last column is not interpolated, what lies behind it is `fill`.
  EXPECT_THAT(PerspectiveSolver::WarpQuadNearest(image, {2, 3}, {{{2, 0}, {2, 1}, {0, 1}, {0, 0}}}, 255).Pixels,
              ElementsAre(200, 240, 100, 140, 0, 40));
  EXPECT_THAT(
      PerspectiveSolver::WarpQuadBilinear(image, {4, 2}, {{{0.5, 0}, {3.5, 0}, {3.5, 1}, {0.5, 1}}}, 255).Pixels,
      ElementsAre(50, 150, 200, 255, 40, 140, 240, 255));
}

TEST(PerspectiveSolver, KeepsWholePixelsWhole) {
  GrayImage image(997, 613, kUnfilled);
  for (size_t i = 0; i < image.Pixels.size(); ++i) image.Pixels[i] = static_cast<uint8_t>(i * i / 7);
  QuadrilateralF all = {{{0, 0}, {996, 0}, {996, 612}, {0, 612}}};
  EXPECT_EQ(PerspectiveSolver::WarpQuadNearest(image, {997, 613}, all, 255).Pixels, image.Pixels);
  EXPECT_EQ(PerspectiveSolver::WarpQuadBilinear(image, {997, 613}, all, 255).Pixels, image.Pixels);
}

TEST(BoundedTransform, MovesPointsNextToTheImageToItsEdge) {
  BoundedTransform transform(PerspectiveSolver::Solve(kSquare, kSquare), 100, 50);
  struct Case {
    PointF point;
    std::optional<PointF> mapped;
  };
  for (const Case& c :
       {Case{{12.5, 10}, PointF{12.5, 10}}, Case{{100.75, 10}, PointF{99, 10}}, Case{{101.25, 10}, PointF{99, 10}},
        Case{{102.25, 10}, std::nullopt}, Case{{-1.5, 50.5}, PointF{0, 49}}, Case{{-2.25, 10}, std::nullopt}}) {
    std::optional<PointF> mapped = transform.MapPoint(c.point);
    ASSERT_EQ(mapped.has_value(), c.mapped.has_value()) << c.point.X;
    if (!mapped) continue;
    EXPECT_NEAR(mapped->X, c.mapped->X, 1e-4);
    EXPECT_NEAR(mapped->Y, c.mapped->Y, 1e-4);
  }
}

}  // namespace
}  // namespace tavix
