#include "imaging/projective_transform.h"

#include "imaging/geometry.h"

namespace tavix {
namespace {

// `value` with the side's edge pixel in place of a pixel next to it; false when it lies farther out, or nowhere.
bool NudgeInside(float& value, int side) {
  if (!(value > -2 && value < side + 2.0f)) return false;
  if (value <= -1) value = 0;
  if (value >= side) value = side - 1;
  return true;
}

}  // namespace

ProjectiveTransform ProjectiveTransform::SquareToQuad(const QuadrilateralF& corners) {
  const auto [x0, y0] = corners[0];
  const auto [x1, y1] = corners[1];
  const auto [x2, y2] = corners[2];
  const auto [x3, y3] = corners[3];
  // How far the corners are from a parallelogram, which needs no perspective.
  double skew_x = double{x0} - x1 + x2 - x3;
  double skew_y = double{y0} - y1 + y2 - y3;
  double far_x = 0;
  double far_y = 0;
  if (skew_x != 0 || skew_y != 0) {
    double dx1 = double{x1} - x2;
    double dy1 = double{y1} - y2;
    double dx2 = double{x3} - x2;
    double dy2 = double{y3} - y2;
    double area = dx1 * dy2 - dx2 * dy1;
    far_x = (skew_x * dy2 - dx2 * skew_y) / area;
    far_y = (dx1 * skew_y - skew_x * dy1) / area;
  }
  return ProjectiveTransform({x1 - x0 + far_x * x1, x3 - x0 + far_y * x3, x0,  //
                              y1 - y0 + far_x * y1, y3 - y0 + far_y * y3, y0,  //
                              far_x, far_y, 1});
}

ProjectiveTransform ProjectiveTransform::Adjoint() const {
  const auto& [a, b, c, d, e, f, g, h, i] = matrix_;
  return ProjectiveTransform({e * i - f * h, c * h - b * i, b * f - c * e,  //
                              f * g - d * i, a * i - c * g, c * d - a * f,  //
                              d * h - e * g, b * g - a * h, a * e - b * d});
}

ProjectiveTransform ProjectiveTransform::Times(const ProjectiveTransform& first) const {
  std::array<double, 9> product;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      double sum = 0;
      for (int k = 0; k < 3; ++k) sum += matrix_[3 * row + k] * first.matrix_[3 * k + column];
      product[3 * row + column] = sum;
    }
  }
  return ProjectiveTransform(product);
}

Point ProjectiveTransform::MapPoint(Point point) const {
  return Geometry::ToPoint(MapPoint(Geometry::ToPointF(point)));
}

std::optional<PointF> BoundedTransform::MapPoint(PointF point) const {
  PointF mapped = transform_.MapPoint(point);
  if (!NudgeInside(mapped.X, width_) || !NudgeInside(mapped.Y, height_)) return std::nullopt;
  return mapped;
}

}  // namespace tavix
