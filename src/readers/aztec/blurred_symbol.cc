#include "readers/aztec/blurred_symbol.h"

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

#include "imaging/geometry.h"
#include "imaging/gray_sampler.h"
#include "readers/aztec/aztec_symbol_decoder.h"
#include "readers/matrix/blurred_modules.h"
#include "symbology/aztec_tables.h"

namespace tavix {
namespace {

constexpr int kCompactSizes = 4;

// Whether a square so many modules wide has nothing but paper around it.
bool IsPaperAround(const GrayImage& image, const FinderPattern& bulls_eye, int side) {
  constexpr double kMostDark = 0.3;    // of the samples: the place of a large symbol is not known so well
  constexpr float kPaperShade = 0.3f;  // of the difference between paper and the bull's-eye
  const double edge = side / 2.0 + 1;
  for (Vector2 corner : {Vector2{-edge, -edge}, {edge, -edge}, {edge, edge}, {-edge, edge}}) {
    if (!image.Contains(Geometry::ToPoint(ToPointF(bulls_eye.At(corner.X, corner.Y))))) return false;
  }
  std::vector<float> grays;
  for (int i = 0; i < side; ++i) {
    const double along = edge * (2.0 * i / side - 1);
    for (Vector2 place : {Vector2{along, -edge}, {edge, along}, {-along, edge}, {-edge, -along}}) {
      grays.push_back(SampleGray(image, bulls_eye.At(place.X, place.Y)));
    }
  }
  const auto upper = grays.begin() + 3 * static_cast<ptrdiff_t>(grays.size()) / 4;
  std::nth_element(grays.begin(), upper, grays.end());
  const float paper = *upper;
  const float darkest = paper - kPaperShade * (paper - SampleGray(image, bulls_eye.At(2, 2)));
  const auto dark = std::count_if(grays.begin(), grays.end(), [&](float gray) { return gray < darkest; });
  return static_cast<double>(dark) <= kMostDark * static_cast<double>(grays.size());
}

// Modules along the side of the symbol around a bull's-eye: paper begins where it ends.
std::optional<int> FindSide(const GrayImage& image, const FinderPattern& bulls_eye) {
  constexpr int kSizes = 33;  // full symbols of one to three layers are as large as compact ones
  for (int size = 1; size <= kSizes; ++size) {
    const bool is_compact = size <= kCompactSizes;
    const int side = AztecSide({is_compact, is_compact ? size : size - 1});
    if (IsPaperAround(image, bulls_eye, side)) return side;
  }
  return std::nullopt;
}

// What is the same in all symbols of that size.
KnownModules GetKnownModules(int side) {
  const bool may_be_compact = side <= AztecSide({true, kCompactSizes});
  return GatherKnownModules(side, side, [&](int x, int y) {
    return IsAztecPatternDark({x - side / 2, y - side / 2}, may_be_compact);
  });
}

ModuleMatrix TurnBack(const ModuleMatrix& modules, int quarters) {
  const int last = modules.Width - 1;
  ModuleMatrix turned = modules.Clone();
  for (; quarters > 0; --quarters) {
    const ModuleMatrix before = std::move(turned);
    turned = ModuleMatrix(before.Width, before.Height, kUnfilled);
    for (int y = 0; y <= last; ++y) {
      for (int x = 0; x <= last; ++x) turned.Row(y)[x] = before.Row(x)[last - y];
    }
  }
  return turned;
}

}  // namespace

std::optional<AztecSymbol> ReadBlurredSymbol(const GrayImage& image, const FinderPattern& bulls_eye,
                                             SearchPatience& patience) {
  const std::optional<int> side = FindSide(image, bulls_eye);
  if (!side) return std::nullopt;
  patience.Spend(*side * *side);
  const double middle = *side / 2.0;
  std::optional<BlurredModules> seen = ReadBlurredModules(
      image, GetKnownModules(*side), [&](double x, double y) { return bulls_eye.At(x - middle, y - middle); });
  if (!seen) return std::nullopt;
  const std::optional<AztecHeader> header = ReadAztecHeader(seen->Modules);
  if (!header || AztecSide(header->Format) != *side) return std::nullopt;
  std::optional<std::u16string> text = DecodeAztecSymbol(TurnBack(seen->Modules, header->QuarterTurns), *header);
  if (!text) return std::nullopt;
  // The one at the top left lies where the turns have brought it.
  std::rotate(seen->Corners.begin(), seen->Corners.begin() + header->QuarterTurns, seen->Corners.end());
  return AztecSymbol{std::move(*text), seen->Corners};
}

}  // namespace tavix
