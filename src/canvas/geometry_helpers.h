#pragma once

#include <span>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"

namespace tavix {

// An endless straight line; y grows downwards.
class StraightLine {
 public:
  // Points less than 0.001 apart in x make a vertical line.
  StraightLine(PointF point1, PointF point2);

  // Of a vertical line its x.
  float YAt(float x) const { return is_vertical_ ? intercept_ : x * slope_ + intercept_; }
  // Within 0.01 of the line (0.001 of a vertical one).
  bool Contains(PointF point) const;
  // Below the line as seen on the screen; right of a vertical one.
  bool IsBelow(PointF point) const { return is_vertical_ ? point.X > intercept_ : point.Y > YAt(point.X); }

  // The line at a right angle to this one, through its point above or below the given one (level with it, on a vertical
  // line).
  StraightLine Perpendicular(PointF point) const;
  // Where one gets from a point by going along the line: downwards, or to the right if it is level. A negative distance
  // leads the other way.
  PointF PointAtDistance(PointF point, float distance) const;

 private:
  bool is_vertical_;
  float slope_ = 0;
  float intercept_;  // where the line meets the y axis, or its x when it is vertical
};

// The part of a straight line between two points.
class StraightSegment : public StraightLine {
 public:
  StraightSegment(PointF start, PointF end);

  float Length() const { return length_; }
  // On the way from start to end; (0, 0) before the one and behind the other.
  PointF PointAt(float distance) const;

 private:
  PointF start_;
  PointF end_;
  float length_;
};

// A cubic Bézier curve.
struct CubicBezier {
  PointF Start;
  PointF Control1;
  PointF Control2;
  PointF End;

  // At t from 0 to 1.
  PointF PointAt(double t) const;
  double CurvatureAt(double t) const;
  // The sum of ten chords at equal steps of t.
  double GetLength() const;
  // Appends the points between the ends where the curve turns back in x or in y: with the ends they span its box.
  void AddExtremes(std::vector<PointF>& points) const;
};

struct GeometryHelpers {
  static RectangleF ToFloats(const Rectangle& rectangle) {
    return {static_cast<float>(rectangle.X), static_cast<float>(rectangle.Y), static_cast<float>(rectangle.Width),
            static_cast<float>(rectangle.Height)};
  }

  // The smallest rectangle around the points; zeros without any.
  static RectangleF GetBounds(std::span<const PointF> points);

  // Where the ray from `origin` through `through` meets the segment; (NaN, NaN) where it does not.
  static PointF RaySegmentIntersection(PointF origin, PointF through, PointF start, PointF end);
};

}  // namespace tavix
