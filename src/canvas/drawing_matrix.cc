#include "canvas/drawing_matrix.h"

#include <cmath>
#include <string>

#include "base/exception.h"
#include "canvas/geometry_helpers.h"

namespace tavix {

namespace {

struct SinCos {
  double Sin;
  double Cos;
};

// Quarter turns are exact: a symbol turned by them keeps its pixels.
SinCos OfDegrees(float angle) {
  if (angle == 90 || angle == -270) return {1, 0};
  if (angle == -90 || angle == 270) return {-1, 0};
  if (angle == 180 || angle == -180) return {0, -1};
  double radians = angle * 0.017453292519943295;
  return {std::sin(radians), std::cos(radians)};
}

}  // namespace

DrawingMatrix::DrawingMatrix(float m11, float m12, float m21, float m22, float dx, float dy)
    : m11_(m11), m12_(m12), m21_(m21), m22_(m22), dx_(dx), dy_(dy) {}

DrawingMatrix DrawingMatrix::FromRectToRect(const RectangleF& source, const RectangleF& destination) {
  DrawingMatrix matrix;
  matrix.Translate(-(source.X + source.Width * 0.5f), -(source.Y + source.Height * 0.5f));
  matrix.Scale(destination.Width / source.Width, destination.Height / source.Height, MatrixOrder::Append);
  matrix.Translate(destination.X + destination.Width * 0.5f, destination.Y + destination.Height * 0.5f,
                   MatrixOrder::Append);
  return matrix;
}

DrawingMatrix DrawingMatrix::FromRectToParallelogram(const RectangleF& source, std::span<const PointF> points) {
  if (points.size() != 3) {
    throw ArgumentException("A parallelogram is given by 3 points, not by " + std::to_string(points.size()) + ".");
  }
  DrawingMatrix matrix((points[1].X - points[0].X) / source.Width, (points[1].Y - points[0].Y) / source.Width,
                       (points[2].X - points[0].X) / source.Height, (points[2].Y - points[0].Y) / source.Height, 0, 0);
  matrix.dx_ = points[0].X - (matrix.m11_ * source.X + matrix.m21_ * source.Y);
  matrix.dy_ = points[0].Y - (matrix.m12_ * source.X + matrix.m22_ * source.Y);
  return matrix;
}

double DrawingMatrix::GetDeterminant() const { return m11_ * m22_ - m21_ * m12_; }

PointF DrawingMatrix::TransformPoint(PointF point) const {
  return {point.X * m11_ + point.Y * m21_ + dx_, point.X * m12_ + point.Y * m22_ + dy_};
}

void DrawingMatrix::TransformPoints(std::span<PointF> points) const {
  for (PointF& point : points) point = TransformPoint(point);
}

RectangleF DrawingMatrix::TransformBounds(const RectangleF& rectangle) const {
  PointF corners[] = {{rectangle.X, rectangle.Y}, {rectangle.Right(), rectangle.Bottom()}};
  TransformPoints(corners);
  return GeometryHelpers::GetBounds(corners);
}

void DrawingMatrix::Translate(float x, float y, MatrixOrder order) {
  if (order == MatrixOrder::Append) {
    dx_ += x;
    dy_ += y;
  } else {
    dx_ += x * m11_ + y * m21_;
    dy_ += x * m12_ + y * m22_;
  }
}

void DrawingMatrix::Scale(float x, float y, MatrixOrder order) {
  if (order == MatrixOrder::Append) {
    m11_ *= x;
    m21_ *= x;
    dx_ *= x;
    m12_ *= y;
    m22_ *= y;
    dy_ *= y;
  } else {
    m11_ *= x;
    m12_ *= x;
    m21_ *= y;
    m22_ *= y;
  }
}

void DrawingMatrix::Rotate(float angle_degrees, MatrixOrder order) {
  auto [s, c] = OfDegrees(angle_degrees);
  if (c == 1) return;

  // The turned pair (c*p - s*q, s*p + c*q), as floats.
  auto turn = [s = s, c = c](float& p, float& q) {
    double turned_p = c * p - s * q;
    q = static_cast<float>(s * p + c * q);
    p = static_cast<float>(turned_p);
  };
  if (order == MatrixOrder::Append) {
    turn(m11_, m12_);
    turn(m21_, m22_);
    turn(dx_, dy_);
  } else {
    turn(m21_, m11_);
    turn(m22_, m12_);
  }
}

void DrawingMatrix::RotateAt(float angle_degrees, PointF center) {
  Translate(center.X, center.Y);
  Rotate(angle_degrees);
  Translate(-center.X, -center.Y);
}

void DrawingMatrix::Multiply(const DrawingMatrix& other, MatrixOrder order) {
  const DrawingMatrix first = order == MatrixOrder::Append ? *this : other;
  const DrawingMatrix second = order == MatrixOrder::Append ? other : *this;
  PointF moved = second.TransformPoint({first.dx_, first.dy_});
  *this = DrawingMatrix(first.m11_ * second.m11_ + first.m12_ * second.m21_,
                        first.m11_ * second.m12_ + first.m12_ * second.m22_,
                        first.m21_ * second.m11_ + first.m22_ * second.m21_,
                        first.m21_ * second.m12_ + first.m22_ * second.m22_, moved.X, moved.Y);
}

DrawingMatrix DrawingMatrix::GetInverse() const {
  double determinant = GetDeterminant();
  if (determinant == 0) throw InvalidOperationException("The matrix has determinant 0 and cannot be inverted.");
  auto divide = [determinant](float value) { return static_cast<float>(value / determinant); };
  return DrawingMatrix(divide(m22_), divide(-m12_), divide(-m21_), divide(m11_), divide(m21_ * dy_ - m22_ * dx_),
                       divide(m12_ * dx_ - m11_ * dy_));
}

}  // namespace tavix
