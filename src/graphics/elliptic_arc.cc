#include "graphics/elliptic_arc.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tavix {

namespace {

constexpr double kDegree = std::numbers::pi / 180;

}  // namespace

EllipticArc EllipticArc::FromPoints(const RectangleF& bounds, PointF from, PointF to, ArcDirection direction) {
  const double center_x = bounds.X + 0.5 * bounds.Width;
  const double center_y = bounds.Y + 0.5 * bounds.Height;
  const double start = std::atan2(from.Y - center_y, from.X - center_x) / kDegree;
  double sweep = std::atan2(to.Y - center_y, to.X - center_x) / kDegree - start;
  const bool is_shorter = direction == ArcDirection::Shorter;
  if (sweep < (is_shorter ? -180 : 0) && direction != ArcDirection::Counterclockwise) sweep += 360;
  if (sweep > (is_shorter ? 180 : 0) && direction != ArcDirection::Clockwise) sweep -= 360;
  return {bounds, start, sweep == 0 ? 360 : sweep};
}

PointF EllipticArc::GetPoint(double degrees) const {
  const double radius_x = Bounds.Width / 2.0;
  const double radius_y = Bounds.Height / 2.0;
  const double t = std::atan2(std::sin(degrees * kDegree) / radius_y, std::cos(degrees * kDegree) / radius_x);
  const PointF center = GetCenter();
  return {static_cast<float>(center.X + radius_x * std::cos(t)), static_cast<float>(center.Y + radius_y * std::sin(t))};
}

std::vector<PointF> EllipticArc::ToBezierPoints() const {
  const PointF corner{Bounds.X, Bounds.Y};
  const PointF opposite{Bounds.Right(), Bounds.Bottom()};
  if (Bounds.Width == 0 || Bounds.Height == 0) return {corner, corner, opposite, opposite};

  const double sweep = std::clamp(SweepDegrees, -360.0, 360.0);
  if (sweep == 0 || std::isnan(sweep)) return {};
  const double piece = SweepDegrees >= 360 ? 90 : 45;
  const double radius_x = Bounds.Width / 2.0;
  const double radius_y = Bounds.Height / 2.0;
  auto parameter_of = [&](double degrees) {
    return std::atan2(std::sin(degrees * kDegree) / radius_y, std::cos(degrees * kDegree) / radius_x);
  };

  std::vector<PointF> points{GetPoint(StartDegrees)};
  const int count = static_cast<int>(std::ceil(std::abs(sweep) / piece));
  for (int i = 0; i < count; ++i) {
    const double from = StartDegrees + std::copysign(piece * i, sweep);
    const double to = i + 1 == count ? StartDegrees + sweep : from + std::copysign(piece, sweep);
    const double t1 = parameter_of(from);
    const double t2 = parameter_of(to);
    const double half_tangent = std::tan((t2 - t1) / 2);
    const double reach = std::sin(t2 - t1) * (std::sqrt(4 + 3 * half_tangent * half_tangent) - 1) / 3;
    const PointF start = points.back();
    const PointF end = GetPoint(to);
    points.push_back({static_cast<float>(start.X - radius_x * reach * std::sin(t1)),
                      static_cast<float>(start.Y + radius_y * reach * std::cos(t1))});
    points.push_back({static_cast<float>(end.X + radius_x * reach * std::sin(t2)),
                      static_cast<float>(end.Y - radius_y * reach * std::cos(t2))});
    points.push_back(end);
  }
  return points;
}

}  // namespace tavix
