#pragma once

#include <array>
#include <optional>

#include "base/point.h"
#include "imaging/quadrilateral.h"

namespace tavix {

// A projective mapping of the plane: what a camera does to a flat symbol. Straight lines stay straight, and four points
// with their images settle it.
class ProjectiveTransform {
 public:
  // Takes (0, 0), (1, 0), (1, 1), (0, 1) to the four corners. Corners without area make a transform whose points are
  // not numbers, and so lie outside every image.
  static ProjectiveTransform SquareToQuad(const QuadrilateralF& corners);

  // The way back.
  ProjectiveTransform Adjoint() const;
  // `first`, then this one.
  ProjectiveTransform Times(const ProjectiveTransform& first) const;

  PointF MapPoint(PointF point) const {
    const auto& [a, b, c, d, e, f, g, h, i] = matrix_;
    const double depth = g * point.X + h * point.Y + i;
    return {static_cast<float>((a * point.X + b * point.Y + c) / depth),
            static_cast<float>((d * point.X + e * point.Y + f) / depth)};
  }
  // To the pixel that Geometry::ToPoint gives.
  Point MapPoint(Point point) const;

  // The matrix, row by row, that is applied to the column (x, y, 1).
  const std::array<double, 9>& Matrix() const { return matrix_; }

 private:
  explicit ProjectiveTransform(const std::array<double, 9>& matrix) : matrix_(matrix) {}

  std::array<double, 9> matrix_;
};

// Maps the module centres of a symbol into an image whose edge the symbol may touch.
class BoundedTransform {
 public:
  BoundedTransform(const ProjectiveTransform& transform, int width, int height)
      : transform_(transform), width_(width), height_(height) {}

  // A point that lands less than two pixels outside the image is moved to its edge; one farther out gives nothing.
  std::optional<PointF> MapPoint(PointF point) const;

 private:
  ProjectiveTransform transform_;
  int width_;
  int height_;
};

}  // namespace tavix
