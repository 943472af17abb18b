#include "readers/aztec/aztec_grid.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "imaging/perspective_solver.h"
#include "readers/common/grid_fit.h"

namespace tavix {
namespace {

constexpr double kKnotDistance = 4;  // modules

double Bend(double bend, double x) { return x - bend * x * x * x; }

ProjectiveTransform SolvePlane(double right, double below, const std::array<Vector2, 4>& corners) {
  const float x = static_cast<float>(right);
  const float y = static_cast<float>(below);
  return PerspectiveSolver::Solve({{{-x, -y}, {x, -y}, {x, y}, {-x, y}}}, {ToPointF(corners[0]), ToPointF(corners[1]),
                                                                           ToPointF(corners[2]), ToPointF(corners[3])});
}

}  // namespace

AztecGrid::AztecGrid(const FinderPattern& bulls_eye)
    : plane_(SolvePlane(
          4.5, 4.5,
          {bulls_eye.At(-4.5, -4.5), bulls_eye.At(4.5, -4.5), bulls_eye.At(4.5, 4.5), bulls_eye.At(-4.5, 4.5)})) {}

void AztecGrid::Solve(double edge, const std::array<Vector2, 4>& corners) {
  plane_ = SolvePlane(Bend(bend_.X, edge), Bend(bend_.Y, edge), corners);
}

std::array<Vector2, 4> AztecGrid::FindCorners(double edge) const {
  return {OnSurface(-edge, -edge), OnSurface(edge, -edge), OnSurface(edge, edge), OnSurface(-edge, edge)};
}

void AztecGrid::FitBottle(const GrayImage& image, int radius, bool upright) {
  // The symbol covers a third of the bottle: the fit finds its way from there. Where the bull's-eye lies is known.
  constexpr double kBullsEyeEdge = 4.5;
  const std::array<Vector2, 4> corners = FindCorners(kBullsEyeEdge);
  const double bend = 0.16 / (radius * radius);
  bend_ = upright ? Vector2{bend, 0} : Vector2{0, bend};
  Solve(kBullsEyeEdge, corners);
  Fit(image, radius, true);
}

void AztecGrid::Fit(const GrayImage& image, int radius, bool is_bent) {
  constexpr double kGrowth = 1.4;
  constexpr double kReach = 1.5;  // modules
  for (int reached = is_bent ? std::min(7, radius) : 4;;) {
    const double edge = reached + 0.5;
    std::array<Vector2, 4> corners = FindCorners(edge);
    auto measure = [&] {
      Solve(edge, corners);
      return MeasureGridFit(image, -reached, reached + 1,
                            [&](double x, double y) { return OnSurface(x - 0.5, y - 0.5); });
    };
    auto fit_corners = [&] {
      for (int i = 0; i < 4; ++i) {
        const Vector2 corner = corners[i];
        const Vector2 across = 1 / (2 * edge) * (corners[i < 2 ? 1 : 2] - corners[i < 2 ? 0 : 3]);
        const Vector2 down = 1 / (2 * edge) * (corners[i % 3 == 0 ? 3 : 2] - corners[i % 3 == 0 ? 0 : 1]);
        auto move = [&](Vector2 offset) { corners[i] = corner + offset.X * across + offset.Y * down; };
        move(FindLargest(0.5, 0.125, kReach, [&](Vector2 offset) {
          move(offset);
          return measure();
        }));
      }
    };
    fit_corners();
    if (is_bent) {
      const Vector2 old = bend_;
      // So much bends the modules halfway to the edge by about a module.
      const double unit = 2.5 / (edge * edge * edge);
      bend_ = old + unit * FindLargest(0.25, 0.0625, 1, [&](Vector2 more) {
                      bend_ = old + unit * more;
                      return measure();
                    });
      fit_corners();
    }
    Solve(edge, corners);
    if (reached == radius) return;
    reached = std::min(radius, std::max(reached + 1, static_cast<int>(reached * kGrowth)));
  }
}

void AztecGrid::FitNet(const GrayImage& image, int radius) {
  constexpr int kWindow = 4;  // modules to either side of a knot
  constexpr double kReach = 1;
  const int knots = static_cast<int>(std::ceil(radius / kKnotDistance));
  const int side = 2 * knots + 1;
  std::vector<Vector2> offsets(static_cast<size_t>(side) * side);
  auto offset_of = [&](int column, int row) -> Vector2& { return offsets[(row + knots) * side + column + knots]; };
  // From the center outwards: each knot begins where the one before it, nearer to the center, has ended.
  for (int ring = 1; ring <= knots; ++ring) {
    for (int row = -ring; row <= ring; ++row) {
      for (int column = -ring; column <= ring; ++column) {
        if (std::max(std::abs(row), std::abs(column)) != ring) continue;
        auto inward = [&](int i) { return std::abs(i) == ring ? (i > 0 ? i - 1 : i + 1) : i; };
        auto farther_inward = [&](int i) { return std::abs(i) == ring ? (i > 0 ? i - 2 : i + 2) : i; };
        const Vector2 before = offset_of(inward(column), inward(row));
        // What grows goes on growing.
        const Vector2 start = ring == 1 ? before : 2 * before - offset_of(farther_inward(column), farther_inward(row));
        const double x = column * kKnotDistance;
        const double y = row * kKnotDistance;
        const Vector2 across = OnSurface(x + 0.5, y) - OnSurface(x - 0.5, y);
        const Vector2 down = OnSurface(x, y + 0.5) - OnSurface(x, y - 0.5);
        const int first_x = static_cast<int>(x) - kWindow;
        const int first_y = static_cast<int>(y) - kWindow;
        const Vector2 best = FindLargest(0.25, 0.125, kReach, [&](Vector2 move) {
          const Vector2 offset = start + move.X * across + move.Y * down;
          return MeasureGridFit(image, 0, 2 * kWindow + 1, [&](double i, double j) {
            return OnSurface(first_x + i - 0.5, first_y + j - 0.5) + offset;
          });
        });
        offset_of(column, row) = start + best.X * across + best.Y * down;
      }
    }
  }
  knots_ = knots;
  offsets_ = std::move(offsets);
}

Vector2 AztecGrid::OnSurface(double x, double y) const {
  const PointF place = plane_.MapPoint(ToPointF({Bend(bend_.X, x), Bend(bend_.Y, y)}));
  return {place.X, place.Y};
}

Vector2 AztecGrid::OffsetAt(double x, double y) const {
  if (knots_ < 0) return {};
  const int side = 2 * knots_ + 1;
  const double column = std::clamp(x / kKnotDistance + knots_, 0.0, side - 1.0);
  const double row = std::clamp(y / kKnotDistance + knots_, 0.0, side - 1.0);
  const int left = std::min(static_cast<int>(column), side - 2);
  const int top = std::min(static_cast<int>(row), side - 2);
  const double right = column - left;
  const double below = row - top;
  auto offset = [&](int i, int j) { return offsets_[(top + j) * side + left + i]; };
  return (1 - below) * ((1 - right) * offset(0, 0) + right * offset(1, 0)) +
         below * ((1 - right) * offset(0, 1) + right * offset(1, 1));
}

}  // namespace tavix
