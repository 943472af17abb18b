#pragma once

#include <cstdint>
#include <vector>

#include "base/point.h"
#include "canvas/drawing_matrix.h"

namespace tavix::canvas {

// What lies inside a path: wherever its contours wind around a point at all, or an odd number of times.
enum class FillType : uint8_t { Winding, EvenOdd };

// An outline of straight lines and cubic Bézier curves. Filling closes open contours.
class Path {
 public:
  enum class Verb : uint8_t { Move, Line, Cubic, Close };
  // How many points a verb takes.
  static constexpr int PointCount(Verb verb) { return verb == Verb::Cubic ? 3 : verb == Verb::Close ? 0 : 1; }

  void MoveTo(PointF point);
  void LineTo(PointF point);
  // A quadratic curve from the last point on, kept as the cubic one of the same shape.
  void QuadTo(PointF control, PointF end);
  void CubicTo(PointF control1, PointF control2, PointF end);
  void Close();
  void Append(Verb verb, const PointF* points);
  // A closed contour from the upper left corner on, clockwise.
  void AddRect(float left, float top, float right, float bottom);

  canvas::FillType FillType() const { return fill_type_; }
  void SetFillType(canvas::FillType fill_type) { fill_type_ = fill_type; }

  // Calls visit(verb, points) from one verb to the next. points[0] is the first point that the verb takes, points[-1]
  // the last one before it.
  template <class Visit>
  void ForEachVerb(Visit visit) const {
    const PointF* points = points_.data();
    for (Verb verb : verbs_) {
      visit(verb, points);
      points += PointCount(verb);
    }
  }

  const std::vector<Verb>& Verbs() const { return verbs_; }
  const std::vector<PointF>& Points() const { return points_; }
  // The box around all points, control points too; zeros without any.
  RectangleF GetBounds() const;
  bool IsFinite() const;

  void Transform(const DrawingMatrix& matrix) { matrix.TransformPoints(points_); }

 private:
  std::vector<Verb> verbs_;
  std::vector<PointF> points_;
  canvas::FillType fill_type_ = canvas::FillType::Winding;
};

}  // namespace tavix::canvas
