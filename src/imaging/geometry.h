#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <numbers>
#include <optional>

#include "base/point.h"
#include "base/saturate.h"

namespace tavix {

inline constexpr double kPi = std::numbers::pi;

// A line y = Slope * x + Intercept in image coordinates: y grows downwards, angles are in radians. An upright line has
// the slope 1e9 or -1e9.
struct Line {
  double Slope = 0;
  double Angle = 0;  // kept apart from the slope: it may lie outside (-pi/2, pi/2]
  double Intercept = 0;
};

// Plane geometry for the locators. No operation fails: what has no answer gets the fixed values stated here.
// Calculations on PointF run in single precision where it shows in the result; integer points are converted first.
namespace Geometry {

// Where lines that don't meet are said to meet.
inline constexpr PointF kNoIntersection{-1e6f, -1e6f};

// The one way from a calculated coordinate to a pixel's: cut toward zero, clamped to +-1e9 so that sums and
// differences stay in range; NaN gives the coordinate of kNoIntersection.
template <std::floating_point Float>
int32_t ToCoordinate(Float value) {
  constexpr int32_t kLimit = 1'000'000'000;
  if (value > kLimit) return kLimit;
  if (value < -kLimit) return -kLimit;
  return Saturate(value, -1'000'000);
}

inline PointF ToPointF(Point point) { return {static_cast<float>(point.X), static_cast<float>(point.Y)}; }
// The integer part of each coordinate + 0.5: -1.7 gives -1.
inline Point ToPoint(PointF point) { return {ToCoordinate(point.X + 0.5f), ToCoordinate(point.Y + 0.5f)}; }
// To the nearest integers, halves to even.
Point RoundToEven(PointF point);
inline PointF GetMiddle(Point a, Point b) {
  return {static_cast<float>((1.0 * a.X + b.X) / 2), static_cast<float>((1.0 * a.Y + b.Y) / 2)};
}

// The line through two points, its angle the arc tangent of its slope.
Line GetLine(Point a, Point b);
Line GetLine(PointF a, PointF b);
// The line through a point at an angle, and the one at right angles to that (angle + pi/2, not folded back).
Line LineAtAngle(double angle, PointF point);
Line LineAtAngle(double angle, Point point);
Line PerpendicularLine(double angle, PointF point);
Line PerpendicularLine(double angle, Point point);
// angle + pi/2 folded into (-pi/2, pi/2).
double PerpendicularAngle(double angle);

double Distance(Point a, Point b);
inline int64_t SquaredDistance(Point a, Point b) {
  const int64_t x = int64_t{a.X} - b.X;
  const int64_t y = int64_t{a.Y} - b.Y;
  return x * x + y * y;
}
double Distance(PointF a, PointF b);
double ManhattanDistance(PointF a, PointF b);
// Positive below the line, where y is larger. Uses the line's angle, not its slope.
double SignedDistanceToLine(Point point, const Line& line);

// The angle between two undirected lines, 0 to pi/2.
double AngleBetween(double a, double b);
double AngleBetween(const Line& a, const Line& b);
// The angle at a vertex between the rays to b and c, 0 to pi; NaN when one of them is the vertex.
double VertexAngle(Point vertex, Point b, Point c);
double VertexAngle(PointF vertex, PointF b, PointF c);
// True as well for points on one line.
bool IsLeftTurn(PointF a, PointF b, PointF c);

// False and kNoIntersection for equal slopes. The integer form rounds halves to even.
bool Intersect(const Line& a, const Line& b, PointF& point);
bool Intersect(const Line& a, const Line& b, Point& point);

struct WeightedAngle {
  double Angle = 0;
  double Weight = 0;
};
// The weighted mean of the angles of two undirected lines, in [-pi/2, pi/2], and the sum of their weights; nothing when
// they differ by more than the tolerance.
std::optional<WeightedAngle> MergeAngles(WeightedAngle a, WeightedAngle b, double tolerance);

// 1e9 when the segment has no direction to drop a perpendicular on.
double PointToSegmentDistance(PointF point, PointF start, PointF end);
// Whether two segments cross, or c-d lies, within the tolerance, in the band between the perpendiculars to a-b at its
// two ends.
bool SegmentsIntersect(PointF a, PointF b, PointF c, PointF d, double tolerance);
bool SegmentsIntersect(Point a, Point b, Point c, Point d, double tolerance);
// 0 for crossing segments.
double SegmentDistance(PointF a, PointF b, PointF c, PointF d);
double SegmentDistance(Point a, Point b, Point c, Point d);

// Whether a point lies in a polygon, given by its corners in turn. A corner does; of the edges the left and upper ones.
template <typename Place, typename Corners>
bool PointInPolygon(const Place& point, const Corners& corners) {
  bool inside = false;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Place& from = corners[i];
    const Place& to = corners[(i + 1) % corners.size()];
    if (point.X == from.X && point.Y == from.Y) return true;
    if ((point.Y >= from.Y) == (point.Y >= to.Y)) continue;  // the edge does not cross the point's row
    const double part = (1.0 * point.Y - from.Y) / (1.0 * to.Y - from.Y);
    if (from.X + part * (1.0 * to.X - from.X) > point.X) inside = !inside;
  }
  return inside;
}

struct PointFPair {
  PointF First;
  PointF Second;
};
// The two points at a distance from a point along the line. Exact for angles in (-pi/2, pi/2].
PointFPair PointsAlongLine(double distance, const Line& line, PointF point);
// The one of them that is nearer to the reference point, or farther from it. The integer form rounds halves to even.
PointF PointAlongLine(double distance, const Line& line, PointF point, PointF reference, bool far);
Point PointAlongLine(double distance, const Line& line, Point point, Point reference, bool far);

}  // namespace Geometry
}  // namespace tavix
