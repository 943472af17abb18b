#include "canvas/path.h"

#include <algorithm>
#include <cmath>

#include "canvas/geometry_helpers.h"

namespace tavix::canvas {

void Path::MoveTo(PointF point) {
  verbs_.push_back(Verb::Move);
  points_.push_back(point);
}

void Path::LineTo(PointF point) {
  verbs_.push_back(Verb::Line);
  points_.push_back(point);
}

void Path::QuadTo(PointF control, PointF end) {
  auto toward_control = [control](PointF point) {
    return PointF{point.X + (control.X - point.X) * 2 / 3, point.Y + (control.Y - point.Y) * 2 / 3};
  };
  CubicTo(toward_control(points_.back()), toward_control(end), end);
}

void Path::CubicTo(PointF control1, PointF control2, PointF end) {
  verbs_.push_back(Verb::Cubic);
  points_.insert(points_.end(), {control1, control2, end});
}

void Path::Close() { verbs_.push_back(Verb::Close); }

void Path::Append(Verb verb, const PointF* points) {
  verbs_.push_back(verb);
  points_.insert(points_.end(), points, points + PointCount(verb));
}

void Path::AddRect(float left, float top, float right, float bottom) {
  verbs_.insert(verbs_.end(), {Verb::Move, Verb::Line, Verb::Line, Verb::Line, Verb::Close});
  points_.insert(points_.end(), {{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}

RectangleF Path::GetBounds() const { return GeometryHelpers::GetBounds(points_); }

bool Path::IsFinite() const {
  return std::all_of(points_.begin(), points_.end(),
                     [](PointF point) { return std::isfinite(point.X) && std::isfinite(point.Y); });
}

}  // namespace tavix::canvas
