#include "canvas/geometry_helpers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tavix {

StraightLine::StraightLine(PointF point1, PointF point2) : is_vertical_(std::abs(point2.X - point1.X) < 0.001f) {
  if (is_vertical_) {
    intercept_ = point1.X;
  } else {
    slope_ = (point1.Y - point2.Y) / (point1.X - point2.X);
    intercept_ = point1.Y - point1.X * slope_;
  }
}

bool StraightLine::Contains(PointF point) const {
  return is_vertical_ ? std::abs(intercept_ - point.X) < 0.001f : std::abs(point.Y - YAt(point.X)) < 0.01f;
}

StraightLine StraightLine::Perpendicular(PointF point) const {
  if (is_vertical_) return {point, {point.X + 1, point.Y}};
  const float y = YAt(point.X);
  return {{point.X, y}, {point.X + slope_, y - 1}};
}

PointF StraightLine::PointAtDistance(PointF point, float distance) const {
  if (is_vertical_) return {point.X, point.Y + distance};
  const double along_x = (slope_ < 0 ? -distance : distance) / std::hypot(1.0, double{slope_});
  return {static_cast<float>(point.X + along_x), static_cast<float>(point.Y + along_x * slope_)};
}

StraightSegment::StraightSegment(PointF start, PointF end)
    : StraightLine(start, end), start_(start), end_(end), length_(std::hypot(end.X - start.X, end.Y - start.Y)) {}

PointF StraightSegment::PointAt(float distance) const {
  if (!(distance >= 0 && distance <= length_)) return {};
  if (distance == 0) return start_;
  const float part = distance / length_;
  return {std::lerp(start_.X, end_.X, part), std::lerp(start_.Y, end_.Y, part)};
}

PointF CubicBezier::PointAt(double t) const {
  double s = 1 - t;
  auto at = [=](float p0, float p1, float p2, float p3) {
    return static_cast<float>(s * s * s * p0 + 3 * t * s * s * p1 + 3 * s * t * t * p2 + t * t * t * p3);
  };
  return {at(Start.X, Control1.X, Control2.X, End.X), at(Start.Y, Control1.Y, Control2.Y, End.Y)};
}

double CubicBezier::CurvatureAt(double t) const {
  double s = 1 - t;
  auto first = [=](float p0, float p1, float p2, float p3) {
    return -3 * s * s * p0 + 3 * s * (1 - 3 * t) * p1 + 3 * t * (2 - 3 * t) * p2 + 3 * t * t * p3;
  };
  auto second = [=](float p0, float p1, float p2, float p3) {
    return 6 * s * p0 - 6 * (2 - 3 * t) * p1 + 6 * (1 - 3 * t) * p2 + 6 * t * p3;
  };
  double dx = first(Start.X, Control1.X, Control2.X, End.X);
  double dy = first(Start.Y, Control1.Y, Control2.Y, End.Y);
  double ddx = second(Start.X, Control1.X, Control2.X, End.X);
  double ddy = second(Start.Y, Control1.Y, Control2.Y, End.Y);
  return std::abs(dx * ddy - dy * ddx) / std::pow(dx * dx + dy * dy, 1.5);
}

double CubicBezier::GetLength() const {
  double length = 0;
  PointF previous = Start;
  for (int i = 1; i <= 10; ++i) {
    PointF point = PointAt(i * 0.1);
    length += std::hypot(double{point.X} - previous.X, double{point.Y} - previous.Y);
    previous = point;
  }
  return length;
}

void CubicBezier::AddExtremes(std::vector<PointF>& points) const {
  auto add = [&](double p0, double p1, double p2, double p3) {
    // The derivative is 3 * (a*t^2 + b*t + c).
    const double a = p3 - 3 * p2 + 3 * p1 - p0;
    const double b = 2 * (p2 - 2 * p1 + p0);
    const double c = p1 - p0;
    auto add_at = [&](double t) {
      if (t > 0 && t < 1) points.push_back(PointAt(t));
    };
    if (a == 0) {
      if (b != 0) add_at(-c / b);
      return;
    }
    const double root = std::sqrt(b * b - 4 * a * c);  // NaN where the curve never turns back
    add_at((-b + root) / (2 * a));
    add_at((-b - root) / (2 * a));
  };
  add(Start.X, Control1.X, Control2.X, End.X);
  add(Start.Y, Control1.Y, Control2.Y, End.Y);
}

RectangleF GeometryHelpers::GetBounds(std::span<const PointF> points) {
  if (points.empty()) return {};
  PointF low = points[0];
  PointF high = points[0];
  for (PointF point : points) {
    low = {std::min(low.X, point.X), std::min(low.Y, point.Y)};
    high = {std::max(high.X, point.X), std::max(high.Y, point.Y)};
  }
  return {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

PointF GeometryHelpers::RaySegmentIntersection(PointF origin, PointF through, PointF start, PointF end) {
  constexpr double kTolerance = 1e-10;
  double ray_x = double{through.X} - origin.X;
  double ray_y = double{through.Y} - origin.Y;
  double segment_x = double{end.X} - start.X;
  double segment_y = double{end.Y} - start.Y;
  double from_start_x = double{origin.X} - start.X;
  double from_start_y = double{origin.Y} - start.Y;

  double cross = segment_y * ray_x - segment_x * ray_y;
  double along_ray = (segment_x * from_start_y - segment_y * from_start_x) / cross;
  double along_segment = (from_start_y * ray_x - from_start_x * ray_y) / cross;
  bool meet = cross != 0 && along_ray >= -kTolerance && along_segment >= -kTolerance && along_segment <= 1 + kTolerance;
  if (!meet) return {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::quiet_NaN()};
  return {static_cast<float>(origin.X + along_ray * ray_x), static_cast<float>(origin.Y + along_ray * ray_y)};
}

}  // namespace tavix
