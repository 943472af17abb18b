#include "imaging/angle_tools.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "imaging/geometry.h"

namespace tavix {
namespace {

TEST(AngleTools, EstimatesTheAngleFromFourDirections) {
  struct Case {
    AngleTools::DirectionSums responses;
    double angle;
  };
  for (const Case& c : {Case{{10, 5, 0, 0}, kPi / 16}, Case{{10, 0, 0, 5}, -kPi / 16}, Case{{3, 8, 3, 0}, kPi / 4},
                        Case{{0, 4, 8, 0}, kPi * 7 / 16}, Case{{0, 0, 4, 8}, -kPi * 5 / 16}}) {
    EXPECT_NEAR(AngleTools::EstimateAngle(c.responses), c.angle, 1e-6);
  }
  EXPECT_TRUE(std::isnan(AngleTools::EstimateAngle({4, 4, 4, 4})));
}

TEST(AngleTools, FollowsStripesInAnImage) {
  // Stripes that run down to the right change most from above right to below left.
  GrayImage image(20, 20);
  std::vector<Point> points;
  for (int y = 0; y < 20; ++y) {
    for (int x = 0; x < 20; ++x) {
      image.Row(y)[x] = (x - y + 100) / 3 % 2 ? 255 : 0;
      points.push_back({x, y});
    }
  }
  AngleTools::DirectionSums sums{};
  AngleTools::SumDirectionDifferences(points, image, sums);
  EXPECT_NEAR(AngleTools::EstimateAngle(sums), -kPi / 4, 0.1);
}

TEST(AngleTools, FoldsAnglesIntoHalfACircle) {
  EXPECT_NEAR(AngleTools::NormalizeAngle(-0.5f), kPi - 0.5, 1e-6);
  EXPECT_NEAR(AngleTools::NormalizeAngle(3.5f), 3.5 - kPi, 1e-6);
}

}  // namespace
}  // namespace tavix
