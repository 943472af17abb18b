#include "readers/qr/qr_decoding_pipeline.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "readers/common/attempt.h"
#include "readers/qr/byte_text_redecoder.h"
#include "readers/qr/finder_pattern_finder.h"
#include "readers/qr/finder_triple_locator.h"
#include "readers/qr/micro_qr_locator.h"
#include "readers/qr/module_sampler.h"
#include "readers/qr/qr_codeword_reader.h"
#include "readers/qr/qr_version_reader.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace {

// A picture and copies of half the size, a quarter and so on. Large modules are read where they are small: there the
// noise is averaged out, and each costs no more than any other.
class Levels {
 public:
  explicit Levels(const GrayImage& image) : image_(image) {
    constexpr int kLeastSide = 40;
    while (std::min(Last().Width, Last().Height) >= 2 * kLeastSide) smaller_.push_back(HalveImage(Last()));
  }

  int Count() const { return static_cast<int>(smaller_.size()) + 1; }
  const GrayImage& Get(int level) const { return level == 0 ? image_ : smaller_[level - 1]; }

  // The smallest copy that shows modules of this size well.
  int FindLevel(double module_size) const {
    constexpr double kGoodSize = 3;
    int level = 0;
    while (level + 1 < Count() && module_size / 2 >= kGoodSize) {
      module_size /= 2;
      ++level;
    }
    return level;
  }

 private:
  const GrayImage& Last() const { return Get(Count() - 1); }

  const GrayImage& image_;
  std::vector<GrayImage> smaller_;
};

FinderPattern Scale(const FinderPattern& finder, double factor) {
  return {factor * finder.Center, factor * finder.Across, factor * finder.Down};
}

std::vector<FinderPattern> FindFinderPatterns(const Levels& levels) {
  std::vector<FinderPattern> finders;
  for (int level = 0; level < levels.Count(); ++level) {
    const double size = 1 << level;
    std::vector<FinderPattern> known;
    for (const FinderPattern& finder : finders) known.push_back(Scale(finder, 1 / size));
    for (const FinderPattern& finder : FindFinderPatterns(levels.Get(level), known)) {
      finders.push_back(Scale(finder, size));
    }
  }
  return finders;
}

std::array<Vector2, 4> FindCorners(const ModuleGrid& grid, int side, double scale) {
  const double end = side;
  return {scale * grid.At(0, 0), scale * grid.At(end, 0), scale * grid.At(end, end), scale * grid.At(0, end)};
}

std::optional<QrText> ReadQrText(const ModuleMatrix& modules, int version, ErrorCorrection correction) {
  const std::optional<QrFormat> format = ReadQrFormat(modules);
  if (!format) return std::nullopt;
  std::optional<std::vector<uint8_t>> data = ReadQrCodewords(modules, version, *format, correction);
  if (!data) return std::nullopt;
  return DecodeQrText(BitStream(std::move(*data)), version);
}

// Symbols are read as they are seen, then with light and with heavy blur taken out.
constexpr float kBlurs[] = {0, 0.2f, 0.25f};

ModuleMatrix ReadModules(const FloatImage& grays, float blur) {
  return blur == 0 ? SeparateModules(grays) : SeparateModules(RemoveBlur(grays, blur));
}

std::optional<DecodedSymbol> DecodeTriple(const Levels& levels, FinderTriple triple, bool allow_uncorrected) {
  constexpr size_t kMostVersions = 3;
  const double module_size = std::min(
      {triple.TopLeft.ModuleSize(), triple.TopRight.ModuleSize(), triple.BottomLeft.ModuleSize()});
  const int level = levels.FindLevel(module_size);
  const double scale = 1 << level;
  const GrayImage& image = levels.Get(level);
  for (FinderPattern* finder : {&triple.TopLeft, &triple.TopRight, &triple.BottomLeft}) {
    *finder = Scale(*finder, 1 / scale);
  }

  std::vector<VersionMatch> versions = MatchVersions(image, triple);
  if (versions.size() > kMostVersions) versions.resize(kMostVersions);
  for (const VersionMatch& match : versions) {
    const int side = QrSide(match.Version);
    const ModuleGrid grid(image, triple, match.Version);
    const FloatImage grays = SampleModules(image, grid, side);
    for (float blur : kBlurs) {
      std::optional<QrText> text = ReadQrText(ReadModules(grays, blur), match.Version, ErrorCorrection::On);
      if (text) return DecodedSymbol{BarCodeReadType::QR, std::move(*text), FindCorners(grid, side, scale)};
    }
    if (allow_uncorrected) {
      std::optional<QrText> text = ReadQrText(ReadModules(grays, 0), match.Version, ErrorCorrection::Off);
      if (text) return DecodedSymbol{BarCodeReadType::QR, std::move(*text), FindCorners(grid, side, scale), true};
    }
  }
  return std::nullopt;
}

std::optional<DecodedSymbol> DecodeMicroQr(const Levels& levels, const FinderPattern& finder) {
  const int level = levels.FindLevel(finder.ModuleSize());
  const double scale = 1 << level;
  const GrayImage& image = levels.Get(level);
  const std::optional<MicroQrSymbol> symbol = LocateMicroQr(image, Scale(finder, 1 / scale));
  if (!symbol) return std::nullopt;
  const int side = MicroQrSide(symbol->Version);
  const FloatImage grays = SampleModules(image, symbol->Grid, side);
  for (float blur : kBlurs) {
    std::optional<BitStream> bits =
        ReadMicroQrBits(ReadModules(grays, blur), symbol->Version, symbol->Level, symbol->Mask);
    if (!bits) continue;
    std::optional<QrText> text = DecodeMicroQrText(std::move(*bits), symbol->Version);
    if (text) return DecodedSymbol{BarCodeReadType::MicroQR, std::move(*text), FindCorners(symbol->Grid, side, scale)};
  }
  return std::nullopt;
}

bool IsInside(const std::array<Vector2, 4>& corners, Vector2 place) {
  for (int i = 0; i < 4; ++i) {
    if (Cross(corners[(i + 1) % 4] - corners[i], place - corners[i]) < 0) return false;
  }
  return true;
}

std::vector<DecodedSymbol> DecodeImage(const GrayImage& image, const ScanContext& context) {
  const Levels levels(image);
  const std::vector<FinderPattern> finders = FindFinderPatterns(levels);
  std::vector<bool> is_used(finders.size());

  // By their first finder pattern: from the top.
  std::vector<std::pair<int, DecodedSymbol>> found;
  if (HasAny(context.GetReadTypeMask(), BarCodeReadType::QR)) {
    for (const FinderTriple& triple : FindTriples(finders)) {
      if (context.IsTimeUp()) break;
      if (std::any_of(triple.Finders.begin(), triple.Finders.end(), [&](int index) { return is_used[index]; })) continue;
      std::optional<DecodedSymbol> symbol;
      Attempt([&] { symbol = DecodeTriple(levels, triple, context.GetSettings().AllowUncorrected); });
      if (!symbol) continue;
      for (size_t i = 0; i < finders.size(); ++i) {
        if (IsInside(symbol->Corners, finders[i].Center)) is_used[i] = true;
      }
      found.emplace_back(triple.Finders[0], std::move(*symbol));
    }
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  }
  std::vector<DecodedSymbol> symbols;
  for (auto& [index, symbol] : found) symbols.push_back(std::move(symbol));

  if (HasAny(context.GetReadTypeMask(), BarCodeReadType::MicroQR)) {
    for (size_t i = 0; i < finders.size() && !context.IsTimeUp(); ++i) {
      if (is_used[i]) continue;
      std::optional<DecodedSymbol> symbol;
      Attempt([&] { symbol = DecodeMicroQr(levels, finders[i]); });
      if (symbol) symbols.push_back(std::move(*symbol));
    }
  }
  return symbols;
}

}  // namespace

std::vector<DecodedSymbol> DecodeQrSymbols(const ScanContext& context) {
  return DecodeImage(context.Gray(), context);
}

}  // namespace tavix
