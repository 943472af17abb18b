#pragma once

#include <cstdint>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"

namespace tavix {

// Which way round an arc runs on the screen, where y grows downwards.
enum class ArcDirection : int32_t { Clockwise = 0, Counterclockwise = 1, Shorter = 2 };

// A part of the ellipse that fits a rectangle. Angles are those of rays from the centre: 0 points to the right, 90
// down.
struct EllipticArc {
  RectangleF Bounds;
  double StartDegrees = 0;
  double SweepDegrees = 360;

  // From the ray through one point to the ray through another; the whole ellipse when they are the same ray.
  static EllipticArc FromPoints(const RectangleF& bounds, PointF from, PointF to, ArcDirection direction);

  PointF GetCenter() const { return {Bounds.X + Bounds.Width / 2, Bounds.Y + Bounds.Height / 2}; }
  // Where the ray meets the ellipse.
  PointF GetPoint(double degrees) const;

  // The start, then two control points and an end for each curve; never more than one turn. An ellipse without width or
  // height gives the diagonal of its bounds, a sweep of 0 no point.
  std::vector<PointF> ToBezierPoints() const;
};

}  // namespace tavix
