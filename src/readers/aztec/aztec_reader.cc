#include "readers/aztec/aztec_reader.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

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

// Hands the modules up to `radius` modules from the center to `read`, each flaw taken out in turn, until that returns
// something.
template <typename Read>
auto ReadModules(const GrayImage& image, const AztecGrid& grid, int radius, bool is_light_on_dark, Read read) {
  const int side = 2 * radius + 1;
  const double center = side / 2.0;
  const FloatImage grays =
      SampleModules(image, side, side, [&](double x, double y) { return grid.At(x - center, y - center); });
  for (ModuleFlaw flaw : kModuleFlaws) {
    ModuleMatrix modules = SeparateModules(grays, flaw);
    if (is_light_on_dark) {
      for (uint8_t& module : modules.Pixels) module ^= 1;
    }
    if (auto result = read(modules)) return result;
  }
  return decltype(read(ModuleMatrix()))();
}

// `patience` is how many more symbols get a longer look when the first one fails: a wallpaper of bull's-eyes would take
// forever.
std::optional<DecodedAztec> Decode(const GrayImage& image, const BullsEye& bulls_eye, int& patience) {
  constexpr int kLeastEvidence = 7;  // bits
  constexpr int kFewWrong = 15;      // a worse bull's-eye is not worth a longer look
  constexpr int kMessageRadius = 7;  // of the mode message of full symbols
  const std::optional<AztecHeader> header =
      ReadModules(image, AztecGrid(bulls_eye.Pattern), kMessageRadius, bulls_eye.IsLightOnDark, ReadAztecHeader);
  // What looks less like a bull's-eye needs more to speak for it.
  constexpr int kWellSeen = 12;  // wrong modules
  if (!header || header->Evidence < bulls_eye.WrongModules - kWellSeen + kLeastEvidence) return std::nullopt;
  const int side = AztecSide(header->Format);
  const FinderPattern middle = Turn(bulls_eye.Pattern, header->QuarterTurns);
  auto read_text = [&](const AztecGrid& grid) {
    return ReadModules(image, grid, side / 2, bulls_eye.IsLightOnDark,
                       [&](const ModuleMatrix& modules) { return DecodeAztecSymbol(modules, *header); });
  };
  AztecGrid grid(middle);
  grid.FitPerspective(image, side / 2);  // most symbols lie flat
  std::optional<std::u16string> text = read_text(grid);
  const bool is_worth_more = !text && bulls_eye.WrongModules <= kFewWrong && patience > 0;
  if (is_worth_more) {
    --patience;
    for (bool upright : {true, false}) {
      AztecGrid bottle(middle);
      bottle.FitBottle(image, side / 2, upright);
      text = read_text(bottle);
      if (!text) continue;
      grid = std::move(bottle);
      break;
    }
  }
  if (is_worth_more && !text) {
    // Only the middle is nearly flat.
    constexpr int kFlatRadius = 5;
    grid = AztecGrid(middle);
    grid.FitPerspective(image, kFlatRadius);
    grid.FitNet(image, side / 2);
    text = read_text(grid);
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
  constexpr size_t kMostPatience = 40;
  constexpr size_t kPixelsPerLook = 1000;
  int patience = static_cast<int>(std::min(kMostPatience, 5 + context.Gray().Pixels.size() / kPixelsPerLook));
  for (int level = 0; level < levels.Count() && !context.IsTimeUp(); ++level) {
    for (BullsEye& bulls_eye : known) {
      FinderPattern& pattern = bulls_eye.Pattern;
      pattern = {0.5 * pattern.Center, 0.5 * pattern.Across, 0.5 * pattern.Down};
    }
    const GrayImage& image = levels.Get(level);
    for (bool may_be_more = true; may_be_more;) {
      const std::vector<BullsEye> found = FindBullsEyes(levels, level, known);
      size_t read = 0;
      for (const BullsEye& bulls_eye : found) {
        known.push_back(bulls_eye);
        if (context.IsTimeUp()) return;
        std::optional<DecodedAztec> symbol;
        Attempt([&] { symbol = Decode(image, bulls_eye, patience); });
        if (!symbol) continue;
        ++read;
        ++patience;
        for (Vector2& corner : symbol->Corners) corner = (1 << level) * corner;
        ScanResult result(std::move(symbol->Text), BarCodeReadType::Aztec);
        result.SetCorners(symbol->Corners);
        context.GetResults().push_back(std::move(result));
      }
      // Where so many were found, most of them must be symbols for the others to be worth the time.
      may_be_more = found.size() >= kMostBullsEyes && 2 * read > found.size();
    }
  }
}

}  // namespace tavix
