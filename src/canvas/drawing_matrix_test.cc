#include "canvas/drawing_matrix.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "canvas/geometry_helpers.h"

namespace tavix {
namespace {

TEST(DrawingMatrixTest, QuarterTurnsAreExact) {
  struct Case {
    float Angle;
    DrawingMatrix Prepended;
    DrawingMatrix Appended;
  };
  for (const Case& c :
       {Case{90, {3, 4, -1, -2, 5, 6}, {-2, 1, -4, 3, -6, 5}}, Case{-270, {3, 4, -1, -2, 5, 6}, {-2, 1, -4, 3, -6, 5}},
        Case{-90, {-3, -4, 1, 2, 5, 6}, {2, -1, 4, -3, 6, -5}},
        Case{180, {-1, -2, -3, -4, 5, 6}, {-1, -2, -3, -4, -5, -6}},
        Case{360, {1, 2, 3, 4, 5, 6}, {1, 2, 3, 4, 5, 6}}}) {
    DrawingMatrix prepended(1, 2, 3, 4, 5, 6);
    prepended.Rotate(c.Angle);
    EXPECT_EQ(prepended, c.Prepended) << c.Angle;
    DrawingMatrix appended(1, 2, 3, 4, 5, 6);
    appended.Rotate(c.Angle, MatrixOrder::Append);
    EXPECT_EQ(appended, c.Appended) << c.Angle;
  }
}

TEST(DrawingMatrixTest, PrependedTransformsActFirst) {
  const DrawingMatrix old(2, 1, -1, 3, 10, 20);
  DrawingMatrix step;
  step.Translate(5, -7);
  step.Scale(2, 4);
  step.Rotate(30);
  const PointF point{3, 11};
  DrawingMatrix prepended = old;
  prepended.Translate(5, -7);
  prepended.Scale(2, 4);
  prepended.Rotate(30);
  DrawingMatrix multiplied = old;
  multiplied.Multiply(step);
  DrawingMatrix appended = old;
  appended.Multiply(step, MatrixOrder::Append);

  const PointF first = old.TransformPoint(step.TransformPoint(point));
  const PointF last = step.TransformPoint(old.TransformPoint(point));
  for (auto [actual, expected] : {std::pair{prepended.TransformPoint(point), first},
                                  {multiplied.TransformPoint(point), first},
                                  {appended.TransformPoint(point), last},
                                  {old.GetInverse().TransformPoint(old.TransformPoint(point)), point}}) {
    EXPECT_NEAR(actual.X, expected.X, 1e-4);
    EXPECT_NEAR(actual.Y, expected.Y, 1e-4);
  }
  EXPECT_THROW(DrawingMatrix(0, 0, 0, 1, 0, 0).GetInverse(), InvalidOperationException);
}

TEST(GeometryHelpersTest, WorkedExamples) {
  const StraightLine steep({0, 1}, {2, 5});
  EXPECT_EQ(steep.YAt(3), 7);
  EXPECT_TRUE(steep.Contains({3, 7.005f}));
  EXPECT_FALSE(steep.Contains({3, 7.02f}));
  EXPECT_EQ(StraightLine({0, 0}, {0.0005f, 10}).YAt(4), 0);  // vertical

  const StraightSegment segment({0, 0}, {3, 4});
  EXPECT_EQ(segment.Length(), 5);
  EXPECT_EQ(segment.PointAt(2.5f), (PointF{1.5f, 2}));
  EXPECT_EQ(segment.PointAt(5), (PointF{3, 4}));
  EXPECT_EQ(segment.PointAt(6), PointF());
  EXPECT_EQ(StraightSegment({1, 2}, {1, 2}).PointAt(0), (PointF{1, 2}));

  EXPECT_EQ(GeometryHelpers::RaySegmentIntersection({0, 0}, {1, 0}, {5, -1}, {5, 1}), (PointF{5, 0}));
  for (float x : {-5.0f, 0.0f}) {  // behind the ray; parallel to it
    const PointF missed = GeometryHelpers::RaySegmentIntersection({0, 0}, {1, 0}, {-5, -1}, {x, x == 0 ? -1.0f : 1.0f});
    EXPECT_TRUE(missed.X != missed.X && missed.Y != missed.Y);
  }

  const CubicBezier straight{{0, 0}, {10 / 3.0f, 0}, {20 / 3.0f, 0}, {10, 0}};
  EXPECT_NEAR(straight.GetLength(), 10, 1e-5);
  EXPECT_NEAR(straight.CurvatureAt(0.4), 0, 1e-9);
  // The usual approximation of a quarter of the unit circle.
  EXPECT_NEAR((CubicBezier{{1, 0}, {1, 0.5523f}, {0.5523f, 1}, {0, 1}}).CurvatureAt(0.5), 1, 0.02);
}

TEST(StraightLineTest, LeadsToOtherPointsAndLines) {
  struct Case {
    PointF From, To;      // of the line
    PointF Point;         // on it
    PointF FiveFarther;   // along it
    PointF Below;         // beside it
    PointF AtRightAngle;  // on the perpendicular through the point
  };
  for (const Case& c :
       {Case{{0, 0}, {3, 4}, {6, 8}, {9, 12}, {6, 9}, {2, 11}},
        Case{{0, 0}, {3, -4}, {-3, 4}, {-6, 8}, {-3, 5}, {1, 7}}, Case{{0, 1}, {9, 1}, {4, 1}, {9, 1}, {4, 2}, {4, 7}},
        Case{{2, 0}, {2, 9}, {2, 3}, {2, 8}, {3, 3}, {7, 3}}}) {
    const StraightLine line(c.From, c.To);
    const PointF farther = line.PointAtDistance(c.Point, 5);
    EXPECT_NEAR(farther.X, c.FiveFarther.X, 1e-5);
    EXPECT_NEAR(farther.Y, c.FiveFarther.Y, 1e-5);
    EXPECT_TRUE(line.IsBelow(c.Below));
    EXPECT_FALSE(line.IsBelow({2 * c.Point.X - c.Below.X, 2 * c.Point.Y - c.Below.Y}));
    const StraightLine perpendicular = line.Perpendicular(c.Point);
    EXPECT_TRUE(perpendicular.Contains(c.Point));
    EXPECT_TRUE(perpendicular.Contains(c.AtRightAngle));
  }
}

}  // namespace
}  // namespace tavix
