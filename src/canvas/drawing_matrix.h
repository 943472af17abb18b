#pragma once

#include <cstdint>
#include <span>

#include "base/point.h"
#include "base/rectangle.h"

namespace tavix {

// Whether a new transform acts before the ones a matrix already holds, or after them.
enum class MatrixOrder : int32_t { Prepend = 0, Append = 1 };

// An affine transform of row vectors: (x, y) goes to (x*M11 + y*M21 + Dx, x*M12 + y*M22 + Dy).
// All results are those of single-precision arithmetic on these six numbers; quarter turns are exact.
class DrawingMatrix {
 public:
  DrawingMatrix() = default;  // identity
  DrawingMatrix(float m11, float m12, float m21, float m22, float dx, float dy);

  // Maps the centre of `source` onto the centre of `destination`, scaled by the ratio of their sides.
  static DrawingMatrix FromRectToRect(const RectangleF& source, const RectangleF& destination);
  // Maps the rectangle's upper left, upper right and lower left corner onto the three points.
  // Throws ArgumentException for any other number of points.
  static DrawingMatrix FromRectToParallelogram(const RectangleF& source, std::span<const PointF> points);

  float M11() const { return m11_; }
  float M12() const { return m12_; }
  float M21() const { return m21_; }
  float M22() const { return m22_; }
  float Dx() const { return dx_; }
  float Dy() const { return dy_; }

  bool IsIdentity() const { return *this == DrawingMatrix(); }
  double GetDeterminant() const;

  PointF TransformPoint(PointF point) const;
  void TransformPoints(std::span<PointF> points) const;
  // The rectangle spanned by the images of the upper left and the lower right corner; under a turn this is not the
  // bounding box of the whole image.
  RectangleF TransformBounds(const RectangleF& rectangle) const;

  void Translate(float x, float y, MatrixOrder order = MatrixOrder::Prepend);
  void Scale(float x, float y, MatrixOrder order = MatrixOrder::Prepend);
  void Rotate(float angle_degrees, MatrixOrder order = MatrixOrder::Prepend);
  void RotateAt(float angle_degrees, PointF center);
  void Multiply(const DrawingMatrix& other, MatrixOrder order = MatrixOrder::Prepend);

  // Throws InvalidOperationException when the determinant is 0.
  DrawingMatrix GetInverse() const;

  // By value: -0 equals 0, NaN equals nothing.
  friend bool operator==(const DrawingMatrix&, const DrawingMatrix&) = default;

 private:
  float m11_ = 1;
  float m12_ = 0;
  float m21_ = 0;
  float m22_ = 1;
  float dx_ = 0;
  float dy_ = 0;
};

}  // namespace tavix
