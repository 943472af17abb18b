#include "readers/datamatrix/symbol_outline.h"

#include <algorithm>
#include <cmath>

#include "readers/datamatrix/even_light.h"

namespace tavix {
namespace {

// The mean of some places along a line that has its ends at these distances.
template <typename GrayAt>
float GetMean(double start, double end, GrayAt gray_at) {
  constexpr int kPlaces = 23;
  // At uneven distances, which never fall into step with alternating modules.
  constexpr double kUnevenness = 0.32;
  float sum = 0;
  for (int i = 0; i < kPlaces; ++i) {
    const double share = (i + 0.5) / kPlaces;
    const double along = share + kUnevenness * share * (1 - share);
    sum += gray_at(along, start + (end - start) * along);
  }
  return sum / kPlaces;
}

// How thick a solid line is, as a share of the other one. Behind the line about half of the modules are dark: the mean
// along the line changes from dark to medium. `gray_at(along, depth)` gives a gray that is small for ink.
template <typename GrayAt>
std::optional<double> MeasureThickness(double length, float contrast, GrayAt gray_at) {
  constexpr int kMostDepths = 64;
  constexpr double kReach = 0.3;  // of the other line
  const int count = std::clamp(static_cast<int>(kReach * length), 20, kMostDepths);
  const double depth_step = kReach / count;
  std::array<float, kMostDepths> means;
  int darkest = 0;
  int lightest = 0;  // behind the darkest one
  for (int i = 0; i < count; ++i) {
    means[i] = GetMean((i + 0.5) * depth_step, (i + 0.5) * depth_step, gray_at);
    if (means[i] < means[darkest]) {
      if (i >= count / 2) return std::nullopt;
      darkest = lightest = i;
    } else if (means[i] > means[lightest]) {
      lightest = i;
    } else if (means[lightest] - means[darkest] > 0.25f * contrast) {
      break;
    }
  }
  if (means[lightest] - means[darkest] < 0.15f * contrast) return std::nullopt;
  const float middle = (means[lightest] + means[darkest]) / 2;
  int i = darkest + 1;
  while (means[i] < middle) ++i;
  const double part = (middle - means[i - 1]) / (means[i] - means[i - 1]);
  return (i - 0.5 + part) * depth_step;
}

// The side of the symbol opposite to a solid line: how far it lies from that line at both ends, in shares of the other
// one.
struct Side {
  double Start;
  double End;
  float Step = 0;  // gray levels
};

// `gray_at(along, across)` gives a gray that is small for ink.
template <typename GrayAt>
Side FindSide(double module, float least_step, GrayAt gray_at) {
  constexpr double kReach = 0.25;
  constexpr double kLeastFirstStep = 0.015;
  const double half = 0.5 * module;
  Side best{};
  auto attempt = [&](double start, double end) {
    float step = GetMean(start + half, end + half, gray_at) - GetMean(start - half, end - half, gray_at);
    // Solid lines end where the symbol does, and perspective is mostly weak. Among a few modules other lines may part
    // dark from light by chance.
    step *= static_cast<float>(1 - std::abs(end - start) - std::abs(start - 1));
    if (step > best.Step) best = {start, end, step};
  };
  const double first_step = std::max(half, kLeastFirstStep);
  const int steps = static_cast<int>(kReach / first_step) + 1;
  for (int i = -steps; i <= steps; ++i) attempt(1, 1 + first_step * i);
  if (best.Step < least_step) return best;
  for (double step = 0.5 * module; step > 0.2 * module; step /= 2) {
    const Side from = best;
    for (int i = -1; i <= 1; ++i) {
      for (int k = -1; k <= 1; ++k) attempt(from.Start + i * step, from.End + k * step);
    }
  }
  return best;
}

// How often dark and light take turns along a line of this length in pixels, up to `most`.
template <typename GrayAt>
int CountTurns(double length, float least_swing, int most, GrayAt gray_at) {
  const int count = std::clamp(static_cast<int>(length), 20, 160);
  int turns = 0;
  float direction = 1;
  float extreme = gray_at(0.5 / count);
  for (int i = 1; i < count && turns < most; ++i) {
    const float gray = gray_at((i + 0.5) / count);
    if (direction * (gray - extreme) > 0) {
      extreme = gray;
    } else if (direction * (extreme - gray) > least_swing) {
      ++turns;
      direction = -direction;
      extreme = gray;
    }
  }
  return turns;
}

// Whether dark and light take turns between the solid lines as often as in the smallest symbol.
template <typename GrayAt>
bool HasModules(const SolidCorner& corner, GrayAt gray_at) {
  constexpr int kLeastTurns = 11;  // on four lines
  const float least_swing = 0.25f * corner.Contrast;
  int turns = 0;
  for (double place : {0.35, 0.65}) {
    turns += CountTurns(Length(corner.Up), least_swing, kLeastTurns, [&](double up) { return gray_at(place, up); });
    turns +=
        CountTurns(Length(corner.Right), least_swing, kLeastTurns, [&](double right) { return gray_at(right, place); });
  }
  return turns >= kLeastTurns;
}

// Whether dark and light take turns along a side of the symbol, just inside of it.
template <typename GrayAt>
bool IsTimed(const Side& side, double module, double length, float contrast, GrayAt gray_at) {
  constexpr int kLeastTurns = 6;
  const double depth = 0.45 * module;
  return CountTurns(length, 0.15f * contrast, kLeastTurns, [&](double along) {
           return gray_at(along, side.Start + (side.End - side.Start) * along - depth);
         }) == kLeastTurns;
}

}  // namespace

std::optional<SymbolOutline> FindSymbolOutline(const GrayImage& image, const SolidCorner& corner) {
  constexpr float kLeastStep = 0.14f;  // of the contrast
  const float sign = static_cast<float>(corner.Color);
  auto gray_at = [&](double right, double up) { return sign * SampleEvenGray(image, corner.At(right, up)); };
  auto swapped_gray_at = [&](double up, double right) { return gray_at(right, up); };
  if (!HasModules(corner, gray_at)) return std::nullopt;
  const auto width = MeasureThickness(Length(corner.Right), corner.Contrast, swapped_gray_at);
  if (!width) return std::nullopt;
  const auto height = MeasureThickness(Length(corner.Up), corner.Contrast, gray_at);
  if (!height) return std::nullopt;
  const float least_step = kLeastStep * corner.Contrast;
  // A symbol may touch something dark on one side. There the end of the solid line must do.
  Side upper = FindSide(*height, least_step, gray_at);
  const bool is_upper_free = upper.Step >= least_step;
  if (!is_upper_free) upper = {1, 1};
  if (!IsTimed(upper, *height, Length(corner.Right), corner.Contrast, gray_at)) return std::nullopt;
  Side right = FindSide(*width, least_step, swapped_gray_at);
  if (right.Step < least_step) {
    if (!is_upper_free) return std::nullopt;
    right = {1, 1};
  }
  if (!IsTimed(right, *width, Length(corner.Up), corner.Contrast, swapped_gray_at)) return std::nullopt;

  const double rise = upper.End - upper.Start;
  const double lean = right.End - right.Start;
  const double meeting = (right.Start + lean * upper.Start) / (1 - lean * rise);
  return SymbolOutline{{corner.At(0, upper.Start), corner.At(meeting, upper.Start + rise * meeting),
                        corner.At(right.Start, 0), corner.Corner},
                       *width,
                       *height};
}

}  // namespace tavix
