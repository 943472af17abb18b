#include "imaging/geometry.h"

#include <algorithm>
#include <cmath>

namespace tavix::Geometry {
namespace {

constexpr double kUprightSlope = 1e9;
constexpr double kNoDistance = 1e9;

// Angles of undirected lines repeat after pi: the smaller of the two differences.
double FoldDifference(double a, double b) {
  double difference = std::abs(a - b);
  return difference <= kPi / 2 ? difference : kPi - difference;
}

Line LineThrough(double slope, double angle, PointF point) { return {slope, angle, point.Y - point.X * slope}; }

// Whether the foot or crossing point lies on the segment.
bool IsWithin(PointF start, PointF end, PointF point) {
  double length = Distance(start, end);
  return length >= Distance(start, point) && length >= Distance(end, point);
}

bool DoCross(PointF a, PointF b, PointF c, PointF d) {
  PointF crossing;
  return Intersect(GetLine(a, b), GetLine(c, d), crossing) && IsWithin(a, b, crossing) && IsWithin(c, d, crossing);
}

}  // namespace

Point RoundToEven(PointF point) {
  return {ToCoordinate(std::nearbyint(point.X)), ToCoordinate(std::nearbyint(point.Y))};
}

Line GetLine(Point a, Point b) {
  double width = 1.0 * b.X - a.X;
  double height = 1.0 * b.Y - a.Y;
  double slope = width == 0 ? std::copysign(kUprightSlope, height) : height / width;
  return {slope, std::atan(slope), b.Y - slope * b.X};
}

Line GetLine(PointF a, PointF b) {
  double slope = a.X == b.X ? std::copysign(kUprightSlope, b.Y - a.Y) : (b.Y - a.Y) / (b.X - a.X);
  return LineThrough(slope, std::atan(slope), b);
}

Line LineAtAngle(double angle, PointF point) {
  if (angle == kPi / 2) return LineThrough(kUprightSlope, std::atan(kUprightSlope), point);
  return LineThrough(std::tan(angle), angle, point);
}

Line LineAtAngle(double angle, Point point) { return LineAtAngle(angle, ToPointF(point)); }

Line PerpendicularLine(double angle, PointF point) { return LineAtAngle(angle + kPi / 2, point); }

Line PerpendicularLine(double angle, Point point) { return PerpendicularLine(angle, ToPointF(point)); }

double PerpendicularAngle(double angle) { return std::atan(angle == 0 ? kUprightSlope : std::tan(angle + kPi / 2)); }

double Distance(Point a, Point b) {
  double x = 1.0 * a.X - b.X;
  double y = 1.0 * a.Y - b.Y;
  return std::sqrt(x * x + y * y);
}

double Distance(PointF a, PointF b) {
  float x = a.X - b.X;
  float y = a.Y - b.Y;
  return std::sqrt(double{x * x + y * y});
}

double ManhattanDistance(PointF a, PointF b) { return std::abs(a.X - b.X) + std::abs(a.Y - b.Y); }

double SignedDistanceToLine(Point point, const Line& line) {
  return (point.Y - line.Intercept) * std::cos(line.Angle) - point.X * std::sin(line.Angle);
}

double AngleBetween(double a, double b) { return FoldDifference(a, b); }

double AngleBetween(const Line& a, const Line& b) { return FoldDifference(a.Angle, b.Angle); }

double VertexAngle(Point vertex, Point b, Point c) { return VertexAngle(ToPointF(vertex), ToPointF(b), ToPointF(c)); }

double VertexAngle(PointF vertex, PointF b, PointF c) {
  float product = (b.X - vertex.X) * (c.X - vertex.X) + (b.Y - vertex.Y) * (c.Y - vertex.Y);
  return std::acos(product / (Distance(vertex, b) * Distance(vertex, c)));
}

bool IsLeftTurn(PointF a, PointF b, PointF c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X) >= 0; }

bool Intersect(const Line& a, const Line& b, PointF& point) {
  point = kNoIntersection;
  if (a.Slope == b.Slope) return false;
  double divisor = b.Slope - a.Slope;
  point = {static_cast<float>((a.Intercept - b.Intercept) / divisor),
           static_cast<float>((b.Slope * a.Intercept - a.Slope * b.Intercept) / divisor)};
  return true;
}

bool Intersect(const Line& a, const Line& b, Point& point) {
  PointF exact;
  bool found = Intersect(a, b, exact);
  point = RoundToEven(exact);
  return found;
}

std::optional<WeightedAngle> MergeAngles(WeightedAngle a, WeightedAngle b, double tolerance) {
  if (tolerance < FoldDifference(a.Angle, b.Angle)) return std::nullopt;
  // On either side of the upright: turn the negative one by half a circle, so that the mean lies between them.
  if (std::abs(a.Angle - b.Angle) > kPi / 2) (a.Angle < 0 ? a : b).Angle += kPi;

  double weight = a.Weight + b.Weight;
  double angle = (a.Weight * a.Angle + b.Weight * b.Angle) / weight;
  if (std::abs(angle) > kPi / 2) angle -= std::copysign(kPi, angle);
  return WeightedAngle{angle, weight};
}

double PointToSegmentDistance(PointF point, PointF start, PointF end) {
  Line line = GetLine(start, end);
  PointF foot;
  if (!Intersect(line, PerpendicularLine(line.Angle, point), foot)) return kNoDistance;
  if (IsWithin(start, end, foot)) return Distance(point, foot);
  return std::min({kNoDistance, Distance(point, start), Distance(point, end)});
}

bool SegmentsIntersect(PointF a, PointF b, PointF c, PointF d, double tolerance) {
  if (DoCross(a, b, c, d)) return true;

  Line first = GetLine(a, b);
  Line second = GetLine(c, d);
  constexpr PointF kFarAway{1e9f, 1e9f};
  PointF at_a;
  PointF at_b;
  if (!Intersect(PerpendicularLine(first.Angle, a), second, at_a)) at_a = kFarAway;
  if (!Intersect(PerpendicularLine(first.Angle, b), second, at_b)) at_b = kFarAway;

  double a_to_c = Distance(c, at_a);
  double a_to_d = Distance(d, at_a);
  double b_to_c = Distance(c, at_b);
  double b_to_d = Distance(d, at_b);
  double limit = Distance(c, d) + tolerance;
  if (a_to_c <= limit && a_to_d <= limit) return true;
  if (b_to_c <= limit && b_to_d <= limit) return true;
  return std::max({a_to_c, a_to_d, b_to_c, b_to_d}) <= Distance(at_a, at_b) + tolerance;
}

bool SegmentsIntersect(Point a, Point b, Point c, Point d, double tolerance) {
  return SegmentsIntersect(ToPointF(a), ToPointF(b), ToPointF(c), ToPointF(d), tolerance);
}

double SegmentDistance(PointF a, PointF b, PointF c, PointF d) {
  if (DoCross(a, b, c, d)) return 0;
  return std::min({kNoDistance, PointToSegmentDistance(a, c, d), PointToSegmentDistance(b, c, d),
                   PointToSegmentDistance(c, a, b), PointToSegmentDistance(d, a, b)});
}

double SegmentDistance(Point a, Point b, Point c, Point d) {
  return SegmentDistance(ToPointF(a), ToPointF(b), ToPointF(c), ToPointF(d));
}

PointFPair PointsAlongLine(double distance, const Line& line, PointF point) {
  double from_upright = std::abs(line.Angle - kPi / 2);
  double x_per_y = std::tan(from_upright <= kPi / 2 ? from_upright : kPi - from_upright);
  double step_y = std::sqrt(distance * distance / (x_per_y * x_per_y + 1));
  float x = static_cast<float>(x_per_y * step_y);
  float y = static_cast<float>(line.Angle >= 0 ? step_y : -step_y);
  return {{point.X + x, point.Y + y}, {point.X - x, point.Y - y}};
}

PointF PointAlongLine(double distance, const Line& line, PointF point, PointF reference, bool far) {
  auto [first, second] = PointsAlongLine(distance, line, point);
  double to_first = Distance(first, reference);
  double to_second = Distance(second, reference);
  if (far) return to_first > to_second ? first : second;
  return to_second < to_first ? second : first;
}

Point PointAlongLine(double distance, const Line& line, Point point, Point reference, bool far) {
  return RoundToEven(PointAlongLine(distance, line, ToPointF(point), ToPointF(reference), far));
}

}  // namespace tavix::Geometry
