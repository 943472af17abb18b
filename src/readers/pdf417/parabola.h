#pragma once

#include <algorithm>
#include <cmath>
#include <span>

namespace tavix {

// A smooth curve through measured places: what a straight line becomes on a curved surface or in perspective.
struct Parabola {
  double Constant = 0;
  double Slope = 0;
  double Bend = 0;

  double At(double x) const { return Constant + x * (Slope + x * Bend); }
};

struct WeightedPoint {
  double X;
  double Y;
  double Weight = 1;
};

// Least squares. `degree` is 2 for a parabola, 1 for a straight line, 0 for a constant.
inline Parabola FitParabola(std::span<const WeightedPoint> points, int degree) {
  double weight = 0, x_sum = 0, square_sum = 0;
  for (const WeightedPoint& point : points) {
    weight += point.Weight;
    x_sum += point.Weight * point.X;
    square_sum += point.Weight * point.X * point.X;
  }
  if (weight <= 0) return {};
  const double middle = x_sum / weight;
  const double reach = std::sqrt(std::max(square_sum / weight - middle * middle, 1e-12));

  // Orthogonal polynomials of x about the middle: 1, u, u^2 - skew * u - 1.
  double skew = 0;
  auto to_u = [&](double x) { return (x - middle) / reach; };
  for (const WeightedPoint& point : points) skew += point.Weight * std::pow(to_u(point.X), 3) / weight;
  double constant = 0, slope = 0, bend = 0, bend_square = 0;
  for (const WeightedPoint& point : points) {
    const double u = to_u(point.X);
    const double third = u * u - skew * u - 1;
    constant += point.Weight * point.Y / weight;
    slope += point.Weight * point.Y * u / weight;
    bend += point.Weight * point.Y * third;
    bend_square += point.Weight * third * third;
  }
  if (degree < 1 || reach < 1e-5) slope = 0;
  bend = degree < 2 || bend_square < 1e-6 * weight ? 0 : bend / bend_square;

  // Back to powers of x.
  const double u_slope = slope - bend * skew;
  const double u_constant = constant - bend;
  return {u_constant - u_slope * middle / reach + bend * middle * middle / (reach * reach),
          u_slope / reach - 2 * bend * middle / (reach * reach), bend / (reach * reach)};
}

}  // namespace tavix
