#include "readers/aztec/aztec_reader.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "imaging/geometry.h"
#include "readers/aztec/aztec_grid.h"
#include "readers/aztec/aztec_symbol_decoder.h"
#include "readers/aztec/bulls_eye_finder.h"
#include "readers/common/attempt.h"
#include "readers/common/scan_context.h"

namespace tavix {
namespace {

struct DecodedAztec {
  std::u16string Text;
  std::array<Vector2, 4> Corners;  // clockwise, from the one that is at the top left when the symbol is upright
};

// The modules around the center, `radius` of them in each direction. `quarters` turns the symbol upright.
FloatImage SampleAround(const GrayImage& image, const AztecGrid& grid, int radius) {
  const int side = 2 * radius + 1;
  const double center = side / 2.0;
  return SampleModules(image, side, side, [&](double x, double y) { return grid.At(x - center, y - center); });
}

std::optional<AztecHeader> ReadHeader(const GrayImage& image, const AztecGrid& grid) {
  constexpr int kRadius = 7;  // of the mode message of full symbols
  const FloatImage grays = SampleAround(image, grid, kRadius);
  for (ModuleFlaw flaw : kModuleFlaws) {
    if (std::optional<AztecHeader> header = ReadAztecHeader(SeparateModules(grays, flaw))) return header;
  }
  return std::nullopt;
}

std::optional<std::u16string> ReadText(const GrayImage& image, const AztecGrid& grid, const AztecHeader& header) {
  const FloatImage grays = SampleAround(image, grid, AztecSide(header.Format) / 2);
  for (ModuleFlaw flaw : kModuleFlaws) {
    std::optional<std::u16string> text = DecodeAztecSymbol(SeparateModules(grays, flaw), header);
    if (text) return text;
  }
  return std::nullopt;
}

std::optional<DecodedAztec> Decode(const GrayImage& image, const BullsEye& bulls_eye) {
  constexpr int kFewWrong = 15;  // a worse bull's-eye is not worth a longer look
  const std::optional<AztecHeader> header = ReadHeader(image, AztecGrid(bulls_eye.Pattern));
  if (!header) return std::nullopt;
  const int side = AztecSide(header->Format);
  const FinderPattern middle = Turn(bulls_eye.Pattern, header->QuarterTurns);
  std::optional<std::u16string> text;
  AztecGrid grid(middle);
  for (bool is_bent : {false, true}) {  // most symbols lie flat
    if (is_bent && bulls_eye.WrongModules > kFewWrong) break;
    grid = AztecGrid(middle);
    grid.FitPerspective(image, side / 2, is_bent);
    text = ReadText(image, grid, *header);
    if (text) break;
  }
  if (!text && bulls_eye.WrongModules <= kFewWrong) {
    grid.FitNet(image, side / 2);
    text = ReadText(image, grid, *header);
  }
  if (!text || std::all_of(text->begin(), text->end(), u_isUWhiteSpace)) return std::nullopt;
  const double edge = side / 2.0;
  return DecodedAztec{std::move(*text),
                      {grid.At(-edge, -edge), grid.At(edge, -edge), grid.At(edge, edge), grid.At(-edge, edge)}};
}

}  // namespace

void AztecReader::Run(ScanContext& context) {
  const ImagePyramid& levels = context.Levels();
  std::vector<BullsEye> known;  // in pixels of the current level
  for (int level = 0; level < levels.Count() && !context.IsTimeUp(); ++level) {
    for (BullsEye& bulls_eye : known) {
      FinderPattern& pattern = bulls_eye.Pattern;
      pattern = {0.5 * pattern.Center, 0.5 * pattern.Across, 0.5 * pattern.Down};
    }
    const GrayImage& image = levels.Get(level);
    const double scale = 1 << level;
    GrayImage negative;
    for (const BullsEye& bulls_eye : FindBullsEyes(image, levels.GetDark(level), known)) {
      known.push_back(bulls_eye);
      if (context.IsTimeUp()) break;
      if (bulls_eye.IsLightOnDark && negative.IsEmpty()) {
        negative = image.Clone();
        for (uint8_t& gray : negative.Pixels) gray = 255 - gray;
      }
      std::optional<DecodedAztec> symbol;
      Attempt([&] { symbol = Decode(bulls_eye.IsLightOnDark ? negative : image, bulls_eye); });
      if (!symbol) continue;
      ScanResult result(std::move(symbol->Text), BarCodeReadType::Aztec);
      for (Vector2 corner : symbol->Corners) result.Points.push_back(Geometry::ToPoint(ToPointF(scale * corner)));
      const Vector2 edge = symbol->Corners[1] - symbol->Corners[0];
      const double degrees = std::atan2(edge.Y, edge.X) * 180 / std::numbers::pi;
      result.Angle = static_cast<float>(degrees < 0 ? degrees + 360 : degrees);
      context.GetResults().push_back(std::move(result));
    }
  }
}

}  // namespace tavix
