#include "readers/qr/qr_decoding_pipeline.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "imaging/geometry.h"
#include "imaging/image_pyramid.h"
#include "readers/common/attempt.h"
#include "readers/common/module_sampler.h"
#include "readers/qr/finder_geometry.h"
#include "readers/qr/finder_pattern_finder.h"
#include "readers/qr/finder_triple_locator.h"
#include "readers/qr/micro_qr_locator.h"
#include "readers/qr/qr_codeword_reader.h"
#include "readers/qr/qr_format_reader.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace {

FinderPattern Scale(const FinderPattern& finder, double factor) {
  return {factor * finder.Center, factor * finder.Across, factor * finder.Down};
}

std::vector<FinderPattern> FindFinderPatterns(const ImagePyramid& levels) {
  std::vector<FinderPattern> finders;
  for (int level = 0; level < levels.Count(); ++level) {
    const double size = 1 << level;
    std::vector<FinderPattern> known;
    for (const FinderPattern& finder : finders) known.push_back(Scale(finder, 1 / size));
    for (const FinderPattern& finder : FindFinderPatterns(levels.Get(level), levels.GetDark(level), known)) {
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

// Most symbols lie flat and are sharp: these are read quickly. To take out bends, shadows and blur needs ten times as
// long.
enum class Effort { Quick, Thorough };

std::optional<DecodedSymbol> DecodeTriple(const ImagePyramid& levels, FinderTriple triple, Effort effort,
                                          ErrorCorrection correction = ErrorCorrection::On) {
  const size_t most_versions = effort == Effort::Quick ? 1 : 3;
  constexpr float kLeastTiming = 0.1f;
  const double module_size =
      std::min({triple.TopLeft.ModuleSize(), triple.TopRight.ModuleSize(), triple.BottomLeft.ModuleSize()});
  const int level = levels.FindLevel(module_size);
  const double scale = 1 << level;
  const GrayImage& image = levels.Get(level);
  for (FinderPattern* finder : {&triple.TopLeft, &triple.TopRight, &triple.BottomLeft}) {
    *finder = Scale(*finder, 1 / scale);
  }

  std::vector<VersionMatch> versions = MatchVersions(image, triple);
  if (versions.size() > most_versions) versions.resize(most_versions);
  for (const VersionMatch& match : versions) {
    // In large symbols seen at a slant the places of the timing patterns are too uncertain to tell.
    if (match.Version < kQrFirstVersionWithWord && match.Timing < kLeastTiming) continue;
    const int side = QrSide(match.Version);
    for (bool is_curved : {false, true}) {
      if (is_curved && effort == Effort::Quick) break;
      const ModuleGrid grid = is_curved ? ModuleGrid(image, CurvedSurface(triple, side), match.Version)
                                        : ModuleGrid(image, triple, match.Version);
      const FloatImage grays = SampleModules(image, side, side, [&](double x, double y) { return grid.At(x, y); });
      for (ModuleFlaw flaw : kModuleFlaws) {
        std::optional<QrText> text = ReadQrText(SeparateModules(grays, flaw), match.Version, correction);
        if (text) return DecodedSymbol{BarCodeReadType::QR, std::move(*text), FindCorners(grid, side, scale)};
        if (effort == Effort::Quick) break;
      }
    }
  }
  return std::nullopt;
}

// Puts the pattern that was not found where its remains are. False when there are none.
bool FindMissingFinder(const ImagePyramid& levels, FinderTriple& triple, FinderPattern FinderTriple::*missing) {
  const double reach = 1 + 0.08 * triple.Side;
  FinderPattern& finder = triple.*missing;
  const int level = levels.FindLevel(finder.ModuleSize());
  const double scale = 1 << level;
  const auto found = FindDamagedFinder(levels.Get(level), Scale(finder, 1 / scale), reach);
  if (found) finder = Scale(*found, scale);
  return found.has_value();
}

std::optional<DecodedSymbol> DecodeMicroQr(const ImagePyramid& levels, const FinderPattern& finder) {
  const int level = levels.FindLevel(finder.ModuleSize());
  const double scale = 1 << level;
  const GrayImage& image = levels.Get(level);
  const std::optional<MicroQrSymbol> symbol = LocateMicroQr(image, Scale(finder, 1 / scale));
  if (!symbol) return std::nullopt;
  const int side = MicroQrSide(symbol->Version);
  const FloatImage grays = SampleModules(image, side, side, [&](double x, double y) { return symbol->Grid.At(x, y); });
  for (ModuleFlaw flaw : kModuleFlaws) {
    std::optional<BitStream> bits =
        ReadMicroQrBits(SeparateModules(grays, flaw), symbol->Version, symbol->Level, symbol->Mask);
    if (!bits) continue;
    std::optional<QrText> text = DecodeMicroQrText(std::move(*bits), symbol->Version);
    if (text) return DecodedSymbol{BarCodeReadType::MicroQR, std::move(*text), FindCorners(symbol->Grid, side, scale)};
  }
  return std::nullopt;
}

double GetArea(const FinderTriple& triple) {
  return triple.Side * triple.Side * Length(triple.TopLeft.Across) * Length(triple.TopLeft.Down);
}

// How many failures are borne before a search ends.
struct PatienceLimits {
  int Least;         // for a symbol that fills the picture
  int Most;          // for a picture full of small ones
  int OfOnePattern;  // it may stand between several others
  double Cover;      // how often all failures together may cover the picture
};

// Decides how long to go on where nothing can be read: a page full of patterns that are no symbols would take forever.
// A symbol that can be read mostly is so at the first attempt. So each of its patterns bears a few failures, and all
// failures together may cover the picture a few times, and once more what was read.
class Patience {
 public:
  Patience(const PatienceLimits& limits, size_t finders, double picture_area)
      : limits_(limits), failures_(finders), area_(limits.Cover * picture_area) {}

  void Gain(const FinderTriple& triple) {
    --failure_count_;
    area_ += GetArea(triple);
  }
  void Lose(const FinderTriple& triple) {
    ++failure_count_;
    area_ -= GetArea(triple);
    for (int finder : triple.Finders) ++failures_[finder];
  }
  bool IsOver() const { return failure_count_ > limits_.Most || (failure_count_ > limits_.Least && area_ < 0); }
  bool IsOverFor(const FinderTriple& triple) const {
    return std::any_of(triple.Finders.begin(), triple.Finders.end(),
                       [&](int finder) { return failures_[finder] >= limits_.OfOnePattern; });
  }

 private:
  PatienceLimits limits_;
  std::vector<int> failures_;
  int failure_count_ = 0;
  double area_;
};

class SymbolSearch {
 public:
  SymbolSearch(const ImagePyramid& levels, const ScanContext& context, BarCodeReadType types)
      : levels_(levels),
        context_(context),
        types_(types),
        finders_(FindFinderPatterns(levels_)),
        is_used_(finders_.size()) {}

  std::vector<DecodedSymbol> Decode() {
    if (HasAny(types_, BarCodeReadType::QR)) {
      const std::vector<TripleSketch> triples = FindTriples(finders_);
      DecodeTriples(triples, kQuickLimits, Effort::Quick);
      DecodeTriples(triples, kThoroughLimits, Effort::Thorough);
      DecodeIncompleteTriples();
      if (context_.GetSettings().AllowUncorrected) {
        DecodeTriples(triples, kThoroughLimits, Effort::Thorough, ErrorCorrection::Off);
      }
      std::sort(found_.begin(), found_.end(), [](const Found& a, const Found& b) { return a.Finder < b.Finder; });
    }
    if (HasAny(types_, BarCodeReadType::MicroQR)) DecodeMicroSymbols();

    std::vector<DecodedSymbol> symbols;
    for (Found& found : found_) symbols.push_back(std::move(found.Symbol));
    return symbols;
  }

 private:
  struct Found {
    size_t Finder;  // the index of the pattern at its top left
    DecodedSymbol Symbol;
  };

  static constexpr PatienceLimits kQuickLimits = {.Least = 20, .Most = 300, .OfOnePattern = 8, .Cover = 2};
  static constexpr PatienceLimits kThoroughLimits = {.Least = 10, .Most = 100, .OfOnePattern = 8, .Cover = 0.5};
  // There are several places for the third pattern.
  static constexpr PatienceLimits kIncompleteLimits = {.Least = 20, .Most = 100, .OfOnePattern = 12, .Cover = 0.5};

  Patience MakePatience(const PatienceLimits& limits) const {
    return Patience(limits, finders_.size(), static_cast<double>(context_.GetWidth()) * context_.GetHeight());
  }

  void DecodeTriples(const std::vector<TripleSketch>& triples, const PatienceLimits& limits, Effort effort,
                     ErrorCorrection correction = ErrorCorrection::On) {
    Patience patience = MakePatience(limits);
    for (const TripleSketch& sketch : triples) {
      if (patience.IsOver() || context_.IsTimeUp()) break;
      const FinderTriple triple = sketch.Draw(finders_);
      TryTriple(triple, patience, [&] { return DecodeTriple(levels_, triple, effort, correction); });
    }
  }

  // Of symbols with a damaged finder pattern, or one that a shadow hides.
  void DecodeIncompleteTriples() {
    Patience patience = MakePatience(kIncompleteLimits);
    for (const IncompleteTriple& incomplete : FindIncompleteTriples(finders_, is_used_)) {
      if (patience.IsOver() || context_.IsTimeUp()) break;
      TryTriple(incomplete.Triple, patience, [&]() -> std::optional<DecodedSymbol> {
        FinderTriple triple = incomplete.Triple;
        if (!FindMissingFinder(levels_, triple, incomplete.Missing)) return std::nullopt;
        return DecodeTriple(levels_, triple, Effort::Thorough);
      });
    }
  }

  // Passes over a triple with a pattern that belongs to another symbol.
  template <typename Decode>
  void TryTriple(const FinderTriple& triple, Patience& patience, Decode decode) {
    if (patience.IsOverFor(triple) ||
        std::any_of(triple.Finders.begin(), triple.Finders.end(), [&](int i) { return is_used_[i]; })) {
      return;
    }
    std::optional<DecodedSymbol> symbol;
    Attempt([&] { symbol = decode(); });
    if (symbol) {
      patience.Gain(triple);
      Add(triple, std::move(*symbol));
    } else {
      patience.Lose(triple);
    }
  }

  void Add(const FinderTriple& triple, DecodedSymbol symbol) {
    // What looks like a finder pattern inside the symbol belongs to it too.
    for (size_t i = 0; i < finders_.size(); ++i) {
      if (Geometry::PointInPolygon(finders_[i].Center, symbol.Corners)) is_used_[i] = true;
    }
    found_.push_back({static_cast<size_t>(triple.Finders[0]), std::move(symbol)});
  }

  void DecodeMicroSymbols() {
    for (size_t i = 0; i < finders_.size() && !context_.IsTimeUp(); ++i) {
      if (is_used_[i]) continue;
      std::optional<DecodedSymbol> symbol;
      Attempt([&] { symbol = DecodeMicroQr(levels_, finders_[i]); });
      if (symbol) found_.push_back({i, std::move(*symbol)});
    }
  }

  const ImagePyramid& levels_;
  const ScanContext& context_;
  BarCodeReadType types_;
  const std::vector<FinderPattern> finders_;
  std::vector<bool> is_used_;  // which of them belong to a symbol that was read
  std::vector<Found> found_;
};

// Screens show symbols light on dark, and large: in a large picture half of its size will do.
std::vector<DecodedSymbol> DecodeLightOnDark(const ScanContext& context) {
  constexpr int64_t kLargePicture = 1'000'000;
  const ImagePyramid& levels = context.Levels();
  const int level = levels.Count() > 1 && int64_t{context.GetWidth()} * context.GetHeight() > kLargePicture ? 1 : 0;
  GrayImage inverted = levels.Get(level).Clone();
  for (uint8_t& gray : inverted.Pixels) gray = 255 - gray;
  std::vector<DecodedSymbol> symbols = SymbolSearch(ImagePyramid(inverted), context, BarCodeReadType::QR).Decode();
  for (DecodedSymbol& symbol : symbols) {
    for (Vector2& corner : symbol.Corners) corner = (1 << level) * corner;
  }
  return symbols;
}

}  // namespace

std::vector<DecodedSymbol> DecodeQrSymbols(const ScanContext& context) {
  const BarCodeReadType types = context.GetReadTypeMask();
  std::vector<DecodedSymbol> symbols = SymbolSearch(context.Levels(), context, types).Decode();
  if (symbols.empty() && HasAny(types, BarCodeReadType::QR)) symbols = DecodeLightOnDark(context);
  return symbols;
}

}  // namespace tavix
