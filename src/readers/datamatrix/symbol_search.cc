#include "readers/datamatrix/symbol_search.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <span>
#include <utility>

#include "imaging/gray_image_ops.h"
#include "imaging/image_pyramid.h"
#include "imaging/straight_edges.h"
#include "readers/common/attempt.h"
#include "readers/common/known_symbols.h"
#include "readers/common/module_sampler.h"
#include "readers/datamatrix/cut_out_symbol.h"
#include "readers/datamatrix/data_matrix_symbol_decoder.h"
#include "readers/datamatrix/edge_glance.h"
#include "readers/datamatrix/legacy_symbol_decoder.h"
#include "readers/datamatrix/net_lines.h"
#include "readers/datamatrix/solid_corner.h"
#include "readers/datamatrix/symbol_grid.h"
#include "readers/datamatrix/symbol_outline.h"

namespace tavix {
namespace {

constexpr int kLeastLength = 12;  // of a solid line in rows or columns of pixels

// Whether most modules of the solid lines and of the timing lines are as they should be.
bool HasFinderPattern(const ModuleMatrix& modules) {
  constexpr double kLeastShare = 0.75;
  constexpr double kLeastLegacyShare = 0.9;  // of symbols that hardly protect their data
  const int right = modules.Width - 1;
  const int bottom = modules.Height - 1;
  int count = 0;
  for (int x = 0; x <= right; ++x) count += modules.Row(bottom)[x] + (modules.Row(0)[x] == (x % 2 == 0));
  for (int y = 0; y <= bottom; ++y) count += modules.Row(y)[0] + (modules.Row(y)[right] == ((bottom - y) % 2 == 0));
  const double share = modules.Width % 2 == 0 ? kLeastShare : kLeastLegacyShare;
  return count >= share * 2 * (modules.Width + modules.Height);
}

FloatImage SampleGrid(const GrayImage& image, const SymbolGrid& grid) {
  return SampleModules(image, grid.Columns(), grid.Rows(), [&](double x, double y) { return grid.At(x, y); });
}

// Nets, dots and tiles have the sides of a symbol, too, but most of their rows or columns are like those two before. In
// a symbol hardly any are.
bool IsRegular(const ModuleMatrix& modules) {
  constexpr int kStep = 2;
  constexpr double kAlike = 0.9;  // of the modules
  auto count_alike = [&](int lines, int length, auto is_dark) {
    int alike = 0;
    for (int line = kStep; line < lines; ++line) {
      int equal = 0;
      for (int i = 0; i < length; ++i) equal += is_dark(line, i) == is_dark(line - kStep, i);
      alike += equal >= kAlike * length;
    }
    return alike;
  };
  const int rows =
      count_alike(modules.Height, modules.Width, [&](int row, int column) { return modules.Row(row)[column]; });
  const int columns =
      count_alike(modules.Width, modules.Height, [&](int column, int row) { return modules.Row(row)[column]; });
  return 2 * rows > modules.Height || 2 * columns > modules.Width;
}

std::optional<std::u16string> DecodeGrid(const GrayImage& image, const SymbolGrid& grid, Ink color,
                                         std::span<const ModuleFlaw> flaws) {
  FloatImage grays = SampleGrid(image, grid);
  if (color == Ink::Light) {
    for (float& gray : grays.Pixels) gray = 255 - gray;
  }
  for (ModuleFlaw flaw : flaws) {
    const ModuleMatrix modules = SeparateModules(grays, flaw);
    if (!HasFinderPattern(modules)) continue;
    std::optional<std::u16string> text =
        modules.Width % 2 == 0 ? DecodeDataMatrixSymbol(modules) : DecodeLegacySymbol(modules);
    if (text && !text->empty()) return text;
  }
  return std::nullopt;
}

// Most symbols are clean and need no more than one look.
std::optional<std::u16string> ReadGrid(const GrayImage& image, SymbolGrid& grid, Ink color) {
  std::optional<std::u16string> text = DecodeGrid(image, grid, color, std::span(kModuleFlaws).first(1));
  if (text || IsRegular(SeparateModules(SampleGrid(image, grid), kModuleFlaws[0]))) return text;
  const SymbolGrid start = grid;
  if (grid.Refine(image, color)) return DecodeGrid(image, grid, color, kModuleFlaws);
  grid = start;
  return DecodeGrid(image, grid, color, std::span(kModuleFlaws).subspan(1));
}

// Whether a place lies in a symbol or on its edge.
bool Covers(const DataMatrixSymbol& symbol, Vector2 place) {
  constexpr double kReach = 0.1;  // beyond the edge, as a share of the way from the middle
  const auto& corners = symbol.Corners;
  const Vector2 middle = 0.25 * (corners[0] + corners[1] + corners[2] + corners[3]);
  place += kReach * (middle - place);
  for (int i = 0; i < 4; ++i) {
    if (Cross(corners[(i + 1) % 4] - corners[i], place - corners[i]) < 0) return false;
  }
  return true;
}

// From the top down, and from left to right where symbols stand in a row.
void SortIntoLines(std::span<DataMatrixSymbol> symbols) {
  auto get_top = [](const DataMatrixSymbol& symbol) {
    return std::min_element(symbol.Corners.begin(), symbol.Corners.end(),
                            [](Vector2 a, Vector2 b) { return a.Y < b.Y; })
        ->Y;
  };
  auto get_left = [](const DataMatrixSymbol& symbol) { return symbol.Corners[0].X; };
  std::sort(symbols.begin(), symbols.end(), [&](const auto& a, const auto& b) { return get_top(a) < get_top(b); });
  for (auto first = symbols.begin(); first != symbols.end();) {
    const double end = get_top(*first) + Length(first->Corners[3] - first->Corners[0]) / 2;
    const auto next =
        std::find_if(first + 1, symbols.end(), [&](const auto& symbol) { return get_top(symbol) >= end; });
    std::sort(first, next, [&](const auto& a, const auto& b) { return get_left(a) < get_left(b); });
    first = next;
  }
}

class SymbolSearch {
 public:
  explicit SymbolSearch(const ScanContext& context) : context_(context), levels_(context.Levels()), others_(context) {}

  std::vector<DataMatrixSymbol> Run() {
    for (int level = 0; level < levels_.Count(); ++level) {
      const GrayImage& image = levels_.Get(level);
      std::vector<StraightEdge> edges = FindSteepEdges(image, levels_.GetDark(level), kLeastLength);
      longest_edges_.push_back(PickLongest(edges));
      SearchPromisingEdges({image, GetScale(level)}, edges, GetPatience(image), FindSolidCorners);
    }
    if (symbols_.empty()) SearchDottedSymbols();
    if (symbols_.empty()) SearchTouchingSymbols();
    return std::move(symbols_);
  }

 private:
  // One that shows the scanned picture reduced by a factor.
  struct Picture {
    const GrayImage& Image;
    double Scale;
  };
  static constexpr double kShortPatience = 2e4;

  // As many modules as a picture may have, but enough for some dozens of symbols, and few of a large picture's.
  static double GetPatience(const GrayImage& image) {
    constexpr double kEnough = 2e5;
    constexpr double kPixelsPerModule = 50;
    const double pixels = static_cast<double>(image.Pixels.size());
    return std::max(std::min(kEnough, pixels), pixels / kPixelsPerModule);
  }

  static double GetScale(int level) { return 1 << level; }

  // Of larger pictures only reduced ones are searched for what is rare.
  int FindFirstSmallLevel() const {
    constexpr size_t kMostPixels = 2'000'000;
    int level = 0;
    while (levels_.Get(level).Pixels.size() > kMostPixels && level + 1 < levels_.Count()) ++level;
    return level;
  }

  // Needles and printers make modules that are dots with gaps between them. Blur closes the gaps. It leaves more of
  // light dots than of dark ones on the logarithmic scale on which lines are followed, so dark ones are made light.
  void SearchDottedSymbols() {
    constexpr double kDotMargin = 0.6;  // pixels: dots are narrower than modules
    auto find_light_corners = [](const GrayImage& image, const StraightEdge& edge, double& patience) {
      std::vector<SolidCorner> corners = FindSolidCorners(image, edge, patience);
      std::erase_if(corners, [](const SolidCorner& corner) { return corner.Color == Ink::Dark; });
      std::vector<SolidCorner> both = corners;
      for (const SolidCorner& corner : corners) both.push_back(corner.Widen(kDotMargin));
      return both;
    };
    for (int level = FindFirstSmallLevel(); level < levels_.Count(); ++level) {
      GrayImage blurred = GrayImageOps::BoxBlur(levels_.Get(level), 1);
      auto invert = [&] {
        for (uint8_t& gray : blurred.Pixels) gray = 255 - gray;
      };
      invert();
      std::vector<StraightEdge> edges = FindSteepEdges(blurred, DarkPixels(blurred), kLeastLength);
      SearchPromisingEdges({blurred, GetScale(level)}, edges, kShortPatience, find_light_corners);
      invert();
      for (StraightEdge& edge : edges) std::swap(edge.Start, edge.End);
      SearchPromisingEdges({blurred, GetScale(level)}, edges, kShortPatience, find_light_corners);
    }
  }

  // Something dark may touch one of the solid lines. The other one is then among the longest edges of the picture.
  void SearchTouchingSymbols() {
    // In pixels. Longer lines are left to a smaller level, shorter ones have been seen in a larger one.
    constexpr double kGreatestLength = 250;
    constexpr double kSmallestLength = 50;
    const int first = FindFirstSmallLevel();
    const int last = levels_.Count() - 1;
    for (int level = first; level <= last; ++level) {
      const GrayImage& image = levels_.Get(level);
      for (std::vector<StraightEdge> edges : {longest_edges_[level], PickLongest(FindFlatEdges(image, kLeastLength))}) {
        std::erase_if(edges, [&](const StraightEdge& edge) {
          const double length = Length(edge.End - edge.Start);
          return (length > kGreatestLength && level < last) || (length < kSmallestLength && level > first);
        });
        SearchEdges({image, GetScale(level)}, std::move(edges), kShortPatience, GuessSolidCorners);
      }
    }
  }

  static bool IsLonger(const StraightEdge& a, const StraightEdge& b) {
    return Length(a.End - a.Start) > Length(b.End - b.Start);
  }

  static std::vector<StraightEdge> PickLongest(std::span<const StraightEdge> edges) {
    constexpr size_t kMostEdges = 8;
    std::vector<StraightEdge> longest(std::min(edges.size(), kMostEdges));
    std::partial_sort_copy(edges.begin(), edges.end(), longest.begin(), longest.end(), IsLonger);
    return longest;
  }

  // SearchEdges with the most promising edges first, and without those that a glance tells from solid lines. The lines
  // are the longest edges of a symbol: once it is read, the others need no look.
  template <typename FindCorners>
  void SearchPromisingEdges(const Picture& picture, std::span<const StraightEdge> edges, double patience,
                            FindCorners find_corners) {
    std::vector<StraightEdge> promising;
    std::vector<StraightEdge> others;
    for (const StraightEdge& edge : edges) {
      const LineChance chance = GlanceAtEdge(picture.Image, edge);
      if (chance != LineChance::None) (chance == LineChance::Good ? promising : others).push_back(edge);
    }
    std::stable_sort(promising.begin(), promising.end(), IsLonger);
    std::stable_sort(others.begin(), others.end(), IsLonger);
    promising.insert(promising.end(), others.begin(), others.end());
    SearchEdges(picture, std::move(promising), patience, find_corners);
  }

  // `patience` counts modules that are looked at in vain before the search ends: a picture full of patterns that are no
  // symbols would take forever.
  template <typename FindCorners>
  void SearchEdges(const Picture& picture, std::vector<StraightEdge> edges, double patience, FindCorners find_corners) {
    patience_ = patience;
    auto get_middle = [&](const StraightEdge& edge) { return 0.5 * picture.Scale * (edge.Start + edge.End); };
    others_.PutLast(edges, get_middle);
    const size_t known = symbols_.size();
    auto is_read = [&](Vector2 place) {
      return std::ranges::any_of(symbols_, [&](const DataMatrixSymbol& symbol) { return Covers(symbol, place); });
    };
    auto read = [&](const SolidCorner& corner) {
      std::optional<DataMatrixSymbol> symbol = ReadOutline(picture, corner);
      if (!symbol) return false;
      symbols_.push_back(std::move(*symbol));
      patience_ = patience;  // where one is, there may be a whole sheet of them
      return true;
    };
    // Light around the bars of other symbols makes many of these. They wait until all edges had their turn.
    std::vector<std::pair<Vector2, SolidCorner>> squares;
    // So do edges on long lines that were followed in vain.
    NetLines nets(picture.Image);
    std::vector<StraightEdge> waiting;
    for (const std::vector<StraightEdge>* turn : {&edges, &waiting}) {
      for (const StraightEdge& edge : *turn) {
        if (patience_ < 0 || context_.IsTimeUp()) break;
        const Vector2 middle = get_middle(edge);
        if (is_read(middle)) continue;
        if (turn == &edges && nets.Cover(0.5 * (edge.Start + edge.End))) {
          waiting.push_back(edge);
          continue;
        }
        Attempt([&] {
          for (const SolidCorner& corner : find_corners(picture.Image, edge, patience_)) {
            if (read(corner)) break;
            for (Vector2 line : {corner.Up, corner.Right}) {
              if (Length(line) > 2 * Length(edge.End - edge.Start)) nets.Add(corner.Corner, line);
            }
            if (std::optional<SolidCorner> square = MakeSquare(corner)) squares.emplace_back(middle, *square);
          }
        });
      }
    }
    for (const auto& [middle, square] : squares) {
      if (patience_ < 0 || context_.IsTimeUp()) break;
      const SolidCorner& corner = square;
      if (!is_read(middle)) Attempt([&] { read(corner); });
    }
    SortIntoLines(std::span(symbols_).subspan(known));
  }

  // Glare or dirt may have hidden the end of one line. Most symbols are square.
  static std::optional<SolidCorner> MakeSquare(const SolidCorner& corner) {
    constexpr double kEqual = 0.9;
    const double ratio = Length(corner.Up) / Length(corner.Right);
    SolidCorner square = corner;
    if (ratio < kEqual) {
      square.Up = 1 / ratio * square.Up;
    } else if (ratio > 1 / kEqual) {
      square.Right = ratio * square.Right;
    } else {
      return std::nullopt;
    }
    return square;
  }

  std::optional<DataMatrixSymbol> ReadOutline(const Picture& picture, const SolidCorner& corner) {
    // Each step takes about as long as a look at so many modules.
    constexpr int kCostOfOutline = 100;
    constexpr int kCostOfSizes = 1000;
    constexpr int kLooksAtGrid = 3;
    constexpr double kLeastBent = 30;  // pixels; in smaller symbols a bend moves no module by half of its width
    patience_ -= kCostOfOutline;
    const std::optional<SymbolOutline> outline = FindSymbolOutline(picture.Image, corner);
    if (!outline) return std::nullopt;
    patience_ -= kCostOfSizes;
    for (Surface surface : {Surface::Flat, Surface::Tube}) {
      if (surface == Surface::Tube && std::max(Length(corner.Up), Length(corner.Right)) < kLeastBent) break;
      for (SymbolGrid& grid : MatchSizes(picture.Image, *outline, corner, surface)) {
        std::optional<std::u16string> text = ReadGrid(picture.Image, grid, corner.Color);
        if (!text) {
          patience_ -= kLooksAtGrid * grid.Columns() * grid.Rows();
          continue;
        }
        const double right = grid.Columns();
        const double bottom = grid.Rows();
        return DataMatrixSymbol{std::move(*text),
                                {picture.Scale * grid.At(0, 0), picture.Scale * grid.At(right, 0),
                                 picture.Scale * grid.At(right, bottom), picture.Scale * grid.At(0, bottom)}};
      }
    }
    return std::nullopt;
  }

  const ScanContext& context_;
  const ImagePyramid& levels_;
  const KnownSymbols others_;
  std::vector<std::vector<StraightEdge>> longest_edges_;  // steep ones, for each level
  std::vector<DataMatrixSymbol> symbols_;
  double patience_ = 0;
};

}  // namespace

std::vector<DataMatrixSymbol> ReadDataMatrixSymbols(const ScanContext& context) {
  std::vector<DataMatrixSymbol> symbols = SymbolSearch(context).Run();
  if (!symbols.empty() || !IsCutOutSymbol(context.Gray())) return symbols;
  constexpr int kQuietZone = 8;  // pixels
  const ScanContext framed({GrayImageOps::AddBorder(context.Gray(), kQuietZone, 255)}, context.GetReadTypeMask(),
                           context.GetSettings());
  symbols = SymbolSearch(framed).Run();
  for (DataMatrixSymbol& symbol : symbols) {
    for (Vector2& corner : symbol.Corners) corner += {-kQuietZone, -kQuietZone};
  }
  return symbols;
}

}  // namespace tavix
