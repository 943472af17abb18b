#include "readers/databar/damaged_databar_row.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace tavix {
namespace {

// The widths of every second element of a character, in modules.
using HalfWidths = std::span<const float>;

// Shares out the modules of a half so that its widths come as close as can be to those measured, and writes them to
// every second place of a text. Returns the sum of squares by which they are off.
float FitHalf(HalfWidths widths, const DatabarHalf& half, char* text) {
  std::array<int, kMaxDatabarElements / 2> fitted;
  int missing = half.Modules;
  for (size_t i = 0; i < widths.size(); ++i) {
    fitted[i] = std::clamp(static_cast<int>(widths[i] + 0.5f), 1, half.Widest);
    missing -= fitted[i];
  }
  // One module after the other goes where it costs least.
  while (missing != 0) {
    const int step = missing > 0 ? 1 : -1;
    int* best = nullptr;
    float least = 0;
    for (size_t i = 0; i < widths.size(); ++i) {
      if (fitted[i] + step < 1 || fitted[i] + step > half.Widest) continue;
      const float cost = static_cast<float>(step) * (static_cast<float>(fitted[i]) - widths[i]);
      if (best && cost >= least) continue;
      best = &fitted[i];
      least = cost;
    }
    if (!best) return std::numeric_limits<float>::max();
    *best += step;
    missing -= step;
  }

  float off = 0;
  for (size_t i = 0; i < widths.size(); ++i) {
    const float difference = widths[i] - static_cast<float>(fitted[i]);
    off += difference * difference;
    text[2 * i] = static_cast<char>('0' + fitted[i]);
  }
  return off;
}

}  // namespace

std::vector<int64_t> StraightenDatabarRow(DatabarEdges row, std::span<const DatabarPart> parts) {
  const DatabarSize size = MeasureDatabarParts(parts);
  const double total = static_cast<double>(row[1 + size.Elements] - row[1]);
  auto place_of = [&](size_t edge) { return static_cast<double>(row[edge] - row[1]) / total; };

  // From a place x in the row, 0 to 1, to the place on the label: x + x (1 - x) (a + b x). Least squares over the edges
  // between the parts.
  double uu = 0;
  double uv = 0;
  double vv = 0;
  double u_offset = 0;
  double v_offset = 0;
  double offsets = 0;
  size_t edge = 1;
  int modules = 0;
  for (const DatabarPart& part : parts.first(parts.size() - 1)) {
    edge += part.Elements;
    modules += part.Modules;
    const double x = place_of(edge);
    const double offset = static_cast<double>(modules) / size.Modules - x;
    const double u = x * (1 - x);
    const double v = u * x;
    uu += u * u;
    uv += u * v;
    vv += v * v;
    u_offset += u * offset;
    v_offset += v * offset;
    offsets += offset * offset;
  }
  const double determinant = uu * vv - uv * uv;
  if (determinant <= 0) return {};
  const double a = (u_offset * vv - v_offset * uv) / determinant;
  const double b = (v_offset * uu - u_offset * uv) / determinant;
  // What this leaves of the offsets is damage; with more of it the parts are none.
  constexpr double kGreatestRest = 1.5;  // modules
  const double rest = offsets - a * u_offset - b * v_offset;
  if (rest * size.Modules * size.Modules > kGreatestRest * kGreatestRest * static_cast<double>(parts.size())) return {};

  constexpr int kSubpixels = 64;  // in a module
  constexpr int kGuard = 4;       // modules that are at most in front of the parts
  std::vector<int64_t> straight(row.size());
  for (size_t i = 0; i < row.size(); ++i) {
    const double x = place_of(i);
    straight[i] = static_cast<int64_t>(((x + x * (1 - x) * (a + b * x)) * size.Modules + kGuard) * kSubpixels);
    if (i > 0 && straight[i] <= straight[i - 1]) return {};
  }
  return straight;
}

std::vector<int64_t> UndoDatabarGrowth(DatabarEdges row, std::span<const DatabarPart> parts) {
  constexpr float kGreatestGrowth = 0.45f;  // in modules
  constexpr float kStep = 0.09f;
  constexpr float kGreatestOff = 0.06f;  // mean square; that of any widths is a twelfth
  const DatabarSize size = MeasureDatabarParts(parts);
  const float module = static_cast<float>(row[1 + size.Elements] - row[1]) / static_cast<float>(size.Modules);
  std::vector<float> widths(row.size() - 1);
  for (size_t i = 0; i < widths.size(); ++i) widths[i] = static_cast<float>(row[i + 1] - row[i]) / module;
  float growth = 0;
  const float most = kGreatestOff * static_cast<float>(row.size());
  float least = std::nextafter(most, std::numeric_limits<float>::max());
  for (float tried = -kGreatestGrowth; tried <= kGreatestGrowth + kStep / 2; tried += kStep) {
    float off = 0;
    for (size_t i = 0; i < widths.size() && off < least; ++i) {
      const float width = widths[i] + (i % 2 == 0 ? -tried : tried);
      const float difference = width - static_cast<float>(std::max(static_cast<int>(width + 0.5f), 1));
      off += difference * difference;
    }
    if (off >= least) continue;
    least = off;
    growth = tried;
  }
  if (least > most) return {};

  std::vector<int64_t> edges(row.begin(), row.end());
  const int64_t half = std::lround(growth * module / 2);
  for (size_t i = 0; i < edges.size(); ++i) edges[i] += i % 2 == 0 ? half : -half;
  return edges;
}

std::string FindNearestDatabarCharacter(DatabarEdges part, const DatabarCharacterKind& kind, bool is_mirrored) {
  const int count = 2 * kind.HalfElements;
  const float module = static_cast<float>(part.back() - part.front()) / static_cast<float>(kind.Modules());
  std::array<std::array<float, kMaxDatabarElements / 2>, 2> widths;
  for (int i = 0; i < count; ++i) {
    const int element = is_mirrored ? count - 1 - i : i;
    widths[i % 2][i / 2] = static_cast<float>(part[element + 1] - part[element]) / module;
  }

  std::string nearest;
  std::string text(count, '0');
  float least = std::numeric_limits<float>::max();
  for (const DatabarCharacterGroup& group : kind.Groups) {
    float off = 0;
    for (int half : {0, 1})
      off += FitHalf(HalfWidths(widths[half]).first(kind.HalfElements), group.Halves[half], &text[half]);
    if (off >= least || DatabarCharacterValue(kind, text) < 0) continue;
    least = off;
    nearest = text;
  }
  return nearest;
}

}  // namespace tavix
