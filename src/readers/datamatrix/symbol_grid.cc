#include "readers/datamatrix/symbol_grid.h"

#include <algorithm>
#include <cmath>

#include "imaging/perspective_solver.h"
#include "readers/common/grid_fit.h"
#include "readers/datamatrix/even_light.h"
#include "symbology/data_matrix_sizes.h"

namespace tavix {
namespace {

ProjectiveTransform SolveCorners(const std::array<Vector2, 4>& corners, int columns, int rows) {
  const float right = static_cast<float>(columns);
  const float bottom = static_cast<float>(rows);
  return PerspectiveSolver::Solve(
      {{{0, 0}, {right, 0}, {right, bottom}, {0, bottom}}},
      {ToPointF(corners[0]), ToPointF(corners[1]), ToPointF(corners[2]), ToPointF(corners[3])});
}

// Up to a right angle exact enough for pixels, and much faster than std::sin.
double Sine(double angle) {
  const double square = angle * angle;
  return angle * (1 - square / 6 * (1 - square / 20 * (1 - square / 42)));
}

// Where a share of a line that lies around a tube is seen.
double Project(double share, double angle) {
  return angle == 0 ? share : (1 + Sine(angle * (2 * share - 1)) / Sine(angle)) / 2;
}

}  // namespace

SymbolGrid::SymbolGrid(const std::array<Vector2, 4>& corners, int columns, int rows, const Bend& bend)
    : columns_(columns),
      rows_(rows),
      corners_(corners),
      bend_(bend),
      transform_(SolveCorners(corners, columns, rows)) {}

Vector2 SymbolGrid::At(double x, double y) const {
  const double right = Project(x / columns_, bend_.RowAngle);
  const double down = Project(y / rows_, bend_.ColumnAngle);
  const PointF point = transform_.MapPoint(ToPointF({right * columns_, down * rows_}));
  return Vector2{point.X, point.Y} + 4 * right * (1 - right) * bend_.RowBow + 4 * down * (1 - down) * bend_.ColumnBow;
}

double SymbolGrid::MeasureTiming(const GrayImage& image, Ink color) const {
  constexpr double kHopeless = 0.1;
  // The correlation of the grays with the pattern.
  auto measure_line = [&](int count, auto gray_at) {
    double sum = 0, squares = 0, dark_sum = 0;
    for (int i = 0; i < count; ++i) {
      const double gray = gray_at(i);
      sum += gray;
      squares += gray * gray;
      if (i % 2 == 0) dark_sum += gray;
    }
    constexpr double kNoise = 4;  // gray levels
    const double dark_count = (count + 1) / 2;
    const double light_count = count - dark_count;
    const double difference = (sum - dark_sum) / light_count - dark_sum / dark_count;
    const double deviation = std::sqrt(std::max(0.0, squares / count - sum * sum / count / count));
    return static_cast<double>(color) * difference / 2 / (deviation + kNoise);
  };
  const double upper = measure_line(columns_, [&](int i) { return SampleEvenGray(image, At(i + 0.5, 0.5)); });
  if (upper < kHopeless) return upper / 2;
  const double right =
      measure_line(rows_, [&](int i) { return SampleEvenGray(image, At(columns_ - 0.5, rows_ - i - 0.5)); });
  return (upper + right) / 2;
}

bool SymbolGrid::Refine(const GrayImage& image, Ink color) {
  constexpr double kLeastTiming = 0.3;
  const Vector2 column = 0.5 / columns_ * (corners_[1] - corners_[0] + corners_[2] - corners_[3]);
  const Vector2 row = 0.5 / rows_ * (corners_[3] - corners_[0] + corners_[2] - corners_[1]);
  constexpr int kMostLines = 8;
  const int step = std::max(2, std::max(columns_, rows_) / kMostLines);
  auto measure = [&] {
    return MeasureGridFit(
        image, Point{0, 0}, Point{columns_, rows_}, [&](double x, double y) { return At(x, y); }, step);
  };
  auto move = [&](int index, double reach) {
    const Vector2 start = corners_[index];
    auto place = [&](Vector2 offset) {
      corners_[index] = start + offset.X * column + offset.Y * row;
      transform_ = SolveCorners(corners_, columns_, rows_);
    };
    place(FindLargest(0.5, 0.12, reach, [&](Vector2 offset) {
      place(offset);
      return measure();
    }));
  };
  move(1, 1.5);
  if (MeasureTiming(image, color) < kLeastTiming) return false;
  move(0, 1);
  move(2, 1);
  move(3, 0.5);
  if (bend_.RowAngle == 0 && bend_.ColumnAngle == 0) return true;

  const Bend bend = bend_;
  auto change = [&](Vector2 offset) {
    const double angle = 0.2 * offset.X;
    if (bend.RowAngle != 0) {
      bend_.RowAngle = std::max(0.1, bend.RowAngle + angle);
      bend_.RowBow = bend.RowBow + offset.Y * row;
    } else {
      bend_.ColumnAngle = std::max(0.1, bend.ColumnAngle + angle);
      bend_.ColumnBow = bend.ColumnBow + offset.Y * column;
    }
  };
  change(FindLargest(0.5, 0.12, 1.5, [&](Vector2 offset) {
    change(offset);
    return measure();
  }));
  move(1, 1);
  return true;
}

std::vector<SymbolGrid> MatchSizes(const GrayImage& image, const SymbolOutline& outline, const SolidCorner& corner,
                                   Surface surface) {
  constexpr double kHopeful = 0.25;
  constexpr double kLeastTiming = 0.5;
  constexpr size_t kMostSizes = 4;
  constexpr double kLargestError = 0.7;  // pixels
  struct Match {
    double Timing;
    SymbolGrid Grid;
  };
  std::vector<Match> matches;
  // Without perspective the solid lines alone tell the outline.
  const std::array<Vector2, 4> parallelogram = {corner.At(0, 1), corner.At(1, 1), corner.At(1, 0), corner.At(0, 0)};
  auto attempt = [&](int columns, int rows) {
    auto is_near = [](double size, int count, Vector2 line) {
      const double error = kLargestError / Length(line);
      return count * (size + error) > 0.7 && count * (size - error) < 2.2;
    };
    if (!is_near(outline.ColumnWidth, columns, corner.Right) || !is_near(outline.RowHeight, rows, corner.Up)) return;
    std::optional<Match> best;
    auto measure = [&](const Bend& bend, const std::array<Vector2, 4>& corners) {
      const SymbolGrid grid(corners, columns, rows, bend);
      const double timing = grid.MeasureTiming(image, corner.Color);
      if (!best || timing > best->Timing) best = {timing, grid};
    };
    if (surface == Surface::Flat) {
      measure({0, 0, corner.RightBow, corner.UpBow}, outline.Corners);
      measure({0, 0, corner.RightBow, corner.UpBow}, parallelogram);
    } else {
      for (double angle : {0.65, 0.95}) {
        measure({angle, 0, corner.RightBow, corner.UpBow}, outline.Corners);
        measure({0, angle, corner.RightBow, corner.UpBow}, outline.Corners);
      }
    }
    if (best->Timing < kHopeful) return;
    // The corner between the timing lines is the least certain.
    const Vector2 column = 0.5 / columns * corner.Right;
    const Vector2 row = 0.5 / rows * corner.Up;
    const SymbolGrid start = best->Grid;
    for (int i = 0; i < 9; ++i) {
      std::array<Vector2, 4> corners = start.GetCorners();
      corners[1] += (i % 3 - 1) * column + (i / 3 - 1) * row;
      if (i != 4) measure(start.GetBend(), corners);
    }
    // Few modules alternate more easily by chance.
    if (best->Timing > std::max(kLeastTiming, 2.8 / std::sqrt(columns + rows))) matches.push_back(*best);
  };
  for (const DataMatrixSize& size : kDataMatrixSizes) attempt(size.Columns, size.Rows);
  for (int side = 9; side <= 49; side += 2) attempt(side, side);
  std::sort(matches.begin(), matches.end(), [](const Match& a, const Match& b) { return a.Timing > b.Timing; });
  std::vector<SymbolGrid> grids;
  for (size_t i = 0; i < std::min(kMostSizes, matches.size()); ++i) grids.push_back(matches[i].Grid);
  return grids;
}

}  // namespace tavix
