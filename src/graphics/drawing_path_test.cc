/*
 * Checks which verbs a path collects, how its bounds are measured and how elliptic arcs turn into
 * curves. The arc tests feed the points of ToBezierPoints through AddBeziers and ToPolygons, so
 * they exercise both classes together. Angles start at the right and grow clockwise, as y points
 * down.
 */
#include "graphics/drawing_path.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

namespace tavix {
namespace {

using testing::ElementsAre;
using Verb = canvas::Path::Verb;

TEST(DrawingPath, FiguresGoOnUntilTheyAreClosed) {
  const PointF lines[] = {{0, 0}, {10, 0}};
  const PointF more[] = {{10, 0}, {10, 10}};  // begins where the path ends
  const PointF away[] = {{20, 20}, {30, 20}};
  DrawingPath path;
  path.AddLines(lines);
  path.AddLines(more);
  // Begins elsewhere, so a joining line from (10, 10) to (20, 20) comes first: four lines follow
  // the first Move.
  path.AddLines(away);
  path.CloseFigure();
  path.AddLines(lines);
  path.StartFigure();
  path.AddLines(away);
  EXPECT_THAT(path.Verbs(), ElementsAre(Verb::Move, Verb::Line, Verb::Line, Verb::Line, Verb::Line, Verb::Close,
                                        Verb::Move, Verb::Line, Verb::Move, Verb::Line));
  // The first figure already has its Close and must not get a second one.
  path.CloseAllFigures();
  EXPECT_THAT(path.Verbs(), ElementsAre(Verb::Move, Verb::Line, Verb::Line, Verb::Line, Verb::Line, Verb::Close,
                                        Verb::Move, Verb::Line, Verb::Close, Verb::Move, Verb::Line, Verb::Close));
}

TEST(DrawingPath, CurvesTakeThreePointsEach) {
  const std::vector<PointF> points(7, PointF{1, 1});
  // The Move counts as a verb: 7 points give it and two curves, 6 only one curve, and 3 nothing at
  // all.
  for (auto [count, verbs] : {std::pair<size_t, size_t>{7, 3}, {6, 2}, {4, 2}, {3, 0}}) {
    DrawingPath path;
    path.AddBeziers(std::span(points).first(count));
    EXPECT_EQ(path.Verbs().size(), verbs) << count;
  }
}

TEST(DrawingPath, BoundsLeaveOutControlPoints) {
  const PointF curve[] = {{0, 0}, {0, 10}, {10, 10}, {10, 0}};
  DrawingPath path;
  EXPECT_EQ(path.GetExactBounds(), RectangleF());
  path.AddBeziers(curve);
  // The curve is highest halfway, at 3/8 * 10 + 3/8 * 10 = 7.5, although its control points lie at
  // 10.
  EXPECT_EQ(path.GetExactBounds(), (RectangleF{0, 0, 10, 7.5f}));
  path.AddRectangle({5, -5, 2, 1});
  // The rectangle reaches up to -5 and lies within the width of the curve: 7.5 + 5 = 12.5.
  EXPECT_EQ(path.GetExactBounds(), (RectangleF{0, -5, 10, 12.5f}));
}

TEST(EllipticArc, PiecesFollowTheEllipse) {
  const RectangleF bounds{0, 0, 100, 50};
  struct Case {
    double Start, Sweep;
    size_t Curves;
  };
  for (const Case& c : {Case{0, 360, 4}, {0, 720, 4}, {0, 100, 3}, {30, -90, 2}, {0, -360, 8}, {0, 0, 0}}) {
    const std::vector<PointF> points = EllipticArc{bounds, c.Start, c.Sweep}.ToBezierPoints();
    // Neighbouring curves share a point, so 4 curves have 13 points.
    ASSERT_EQ(points.size(), c.Curves == 0 ? 0 : 3 * c.Curves + 1) << c.Sweep;
    if (points.empty()) continue;
    const PointF end = EllipticArc{bounds}.GetPoint(c.Start + c.Sweep);
    EXPECT_NEAR(points.back().X, end.X, 1e-4);
    EXPECT_NEAR(points.back().Y, end.Y, 1e-4);
    DrawingPath path;
    path.AddBeziers(points);
    const std::vector<DrawingPath::Polygon> polygons = path.ToPolygons();
    for (PointF point : polygons.front().Points) {
      // Divided by its half axes, 50 and 25, the ellipse becomes a circle of radius 1. Bezier
      // curves only come close to it, hence the tolerance.
      EXPECT_NEAR(std::hypot((point.X - 50) / 50, (point.Y - 25) / 25), 1, 0.002);
    }
  }
  const PointF corner{0, 10}, opposite{30, 10};
  // Without height the arc is a straight curve along the whole width, whatever its angles, with
  // the control points on its ends.
  EXPECT_THAT((EllipticArc{{0, 10, 30, 0}, 20, 40}.ToBezierPoints()), ElementsAre(corner, corner, opposite, opposite));
}

TEST(EllipticArc, RunsTheAskedWay) {
  const RectangleF bounds{-1, -1, 2, 2};
  struct Case {
    PointF To;
    ArcDirection Direction;
    double Sweep;
  };
  // (0, -1) is the top: 270 degrees clockwise from the right, or 90 the other way. (5, 0) lies in
  // the same direction as the start, which makes a full turn, positive even when counterclockwise
  // is asked.
  for (const Case& c : {Case{{0, -1}, ArcDirection::Clockwise, 270},
                        {{0, -1}, ArcDirection::Counterclockwise, -90},
                        {{0, -1}, ArcDirection::Shorter, -90},
                        {{0, 1}, ArcDirection::Counterclockwise, -270},
                        {{5, 0}, ArcDirection::Clockwise, 360},
                        {{5, 0}, ArcDirection::Counterclockwise, 360},
                        {{5, 0}, ArcDirection::Shorter, 360}}) {
    const EllipticArc arc = EllipticArc::FromPoints(bounds, {1, 0}, c.To, c.Direction);
    EXPECT_NEAR(arc.StartDegrees, 0, 1e-9);
    EXPECT_NEAR(arc.SweepDegrees, c.Sweep, 1e-9);
  }
}

}  // namespace
}  // namespace tavix
