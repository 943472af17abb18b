#include "imaging/geometry.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "imaging/line_segment.h"

namespace tavix {
namespace {

TEST(Geometry, BuildsLinesThroughPoints) {
  struct Case {
    Point a, b;
    double slope, intercept;
  };
  for (const Case& c : {Case{{0, 0}, {2, 4}, 2, 0}, Case{{1, 5}, {3, 4}, -0.5, 5.5}, Case{{4, 7}, {0, 7}, 0, 7}}) {
    for (const Line& line :
         {Geometry::GetLine(c.a, c.b), Geometry::GetLine(Geometry::ToPointF(c.a), Geometry::ToPointF(c.b))}) {
      EXPECT_DOUBLE_EQ(line.Slope, c.slope);
      EXPECT_DOUBLE_EQ(line.Intercept, c.intercept);
      EXPECT_DOUBLE_EQ(line.Angle, std::atan(c.slope));
    }
  }
  EXPECT_EQ(Geometry::GetLine(Point{5, 10}, Point{5, 2}).Slope, -1e9);
  EXPECT_EQ(Geometry::GetLine(Point{5, 2}, Point{5, 10}).Slope, 1e9);
  EXPECT_EQ(Geometry::GetLine(PointF{5, 2}, PointF{5, 2}).Slope, 1e9);
}

TEST(Geometry, IntersectsLines) {
  Point point;
  EXPECT_TRUE(Geometry::Intersect(Line{1, kPi / 4, 0}, Line{-1, -kPi / 4, 4}, point));
  EXPECT_EQ(point, (Point{2, 2}));
  EXPECT_FALSE(Geometry::Intersect(Line{1, kPi / 4, 0}, Line{1, kPi / 4, 4}, point));
  EXPECT_EQ(point, (Point{-1'000'000, -1'000'000}));
}

TEST(Geometry, RoundsPoints) {
  constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  EXPECT_EQ(Geometry::ToPoint({2.5f, -0.6f}), (Point{3, 0}));
  EXPECT_EQ(Geometry::ToPoint({-1.7f, kNan}), (Point{-1, -1'000'000}));
  EXPECT_EQ(Geometry::ToPoint({kInfinity, -1e20f}), (Point{1'000'000'000, -1'000'000'000}));
  EXPECT_EQ(Geometry::RoundToEven({2.5f, -3.5f}), (Point{2, -4}));
}

TEST(Geometry, MeasuresAngles) {
  EXPECT_NEAR(Geometry::AngleBetween(1.5, -1.5), kPi - 3, 1e-12);
  EXPECT_NEAR(Geometry::VertexAngle(Point{1, 1}, Point{4, 1}, Point{1, -2}), kPi / 2, 1e-6);
  EXPECT_NEAR(Geometry::PerpendicularAngle(0.3), 0.3 - kPi / 2, 1e-12);
  EXPECT_TRUE(Geometry::IsLeftTurn({0, 0}, {1, 1}, {2, 2}));
  EXPECT_FALSE(Geometry::IsLeftTurn({0, 0}, {1, 1}, {2, 1}));
}

TEST(Geometry, MergesAnglesAcrossTheUpright) {
  auto merged = Geometry::MergeAngles({1.5, 1}, {-1.4, 1}, 0.3);
  ASSERT_TRUE(merged);
  EXPECT_NEAR(merged->Angle, -1.5208, 1e-4);
  EXPECT_EQ(merged->Weight, 2);
  EXPECT_FALSE(Geometry::MergeAngles({1.5, 1}, {-1.4, 1}, 0.2));
  EXPECT_NEAR(Geometry::MergeAngles({0.1, 1}, {0.4, 2}, 1)->Angle, 0.3, 1e-12);
}

TEST(Geometry, MeasuresDistances) {
  // (0, 0)-(10, 0) against other segments.
  PointF a{0, 0}, b{10, 0};
  struct Case {
    PointF c, d;
    double distance;
    bool within_band;  // of the perpendiculars at both ends
  };
  for (const Case& c : {Case{{5, -5}, {5, 5}, 0, true}, Case{{0, 5}, {10, 5}, 5, true}, Case{{3, 4}, {6, 4}, 4, true},
                        Case{{13, 4}, {20, 4}, 5, false}}) {
    EXPECT_NEAR(Geometry::SegmentDistance(a, b, c.c, c.d), c.distance, 1e-6);
    EXPECT_EQ(Geometry::SegmentsIntersect(a, b, c.c, c.d, 0), c.within_band) << c.c.X;
  }
  EXPECT_EQ(Geometry::Distance(Point{-1'000'000'000, 0}, Point{1'000'000'000, 0}), 2e9);
  EXPECT_GT(Geometry::SignedDistanceToLine({0, 3}, Geometry::LineAtAngle(0.5, Point{0, 0})), 0);
}

TEST(Geometry, FindsPointsAlongLines) {
  for (double angle : {0.0, 0.5, 1.5, -0.5, -1.5}) {
    Line line = Geometry::LineAtAngle(angle, PointF{10, 20});
    auto [first, second] = Geometry::PointsAlongLine(5, line, {10, 20});
    EXPECT_NEAR(first.X, 10 + 5 * std::cos(angle), 1e-4) << angle;
    EXPECT_NEAR(first.Y, 20 + 5 * std::sin(angle), 1e-4) << angle;
    EXPECT_NEAR(second.X, 10 - 5 * std::cos(angle), 1e-4) << angle;
    EXPECT_NEAR(second.Y, 20 - 5 * std::sin(angle), 1e-4) << angle;
  }
  Line level = Geometry::LineAtAngle(0, Point{10, 20});
  EXPECT_EQ(Geometry::PointAlongLine(5, level, Point{10, 20}, Point{0, 20}, false), (Point{5, 20}));
  EXPECT_EQ(Geometry::PointAlongLine(5, level, Point{10, 20}, Point{0, 20}, true), (Point{15, 20}));
}

TEST(LineSegment, ProjectsPointsOntoItsLine) {
  EXPECT_EQ((LineSegment{{0, 0}, {4000, 4000}}.ProjectPoint({0, 100})), (Point{50, 50}));
  EXPECT_EQ((LineSegment{{10, 5}, {10, 9}}.ProjectPoint({3, 100})), (Point{10, 100}));
}

}  // namespace
}  // namespace tavix
