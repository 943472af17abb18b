#include "readers/pdf417/guard_finder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <span>

#include "readers/pdf417/line_search.h"

namespace tavix {
namespace {

constexpr double kLeastModule = 1.1;
constexpr double kMostModule = 3.4;
constexpr double kLeastAddressModule = 1.55;  // row addresses are harder to tell from noise
// Lines that cross a guard at fitting places, one after another. A long guard gives more seeds, as the first one may
// lie at a bad place.
constexpr int kNeededLines = 4;
constexpr int kNeededAddressLines = 6;  // much looks like row addresses
constexpr int kLinesPerSeed = 12;

// The guards behind their wide bar: where the elements begin, in modules from the end of that bar. The wide bar itself
// may be wider than what DarkPixels sees as one.
struct Shape {
  Guard Kind;
  int WideBar;
  int WidestSpace;  // the edge at which it begins; it has three modules
  int Count;        // of edges
  std::array<int, 9> Edges;
};
constexpr Shape kShapes[] = {
    {Guard::Start, 8, 6, 8, {0, 1, 2, 3, 4, 5, 6, 9}},
    {Guard::Stop, 7, 2, 9, {0, 1, 2, 5, 6, 7, 8, 10, 11}},
};

// The module width of a shape whose edges are where `edge_at(i)` says, 0 when they are not. Bars may all be wider or
// narrower than they should be: only edges of the same kind are compared.
template <typename EdgeAt>
double MatchShape(const Shape& shape, EdgeAt edge_at) {
  const int last = shape.Count - 1;
  const int distance = edge_at(last) - edge_at(last % 2) + edge_at(last - 1) - edge_at(1 - last % 2);
  const int modules = shape.Edges[last] - shape.Edges[last % 2] + shape.Edges[last - 1] - shape.Edges[1 - last % 2];
  const double module = static_cast<double>(distance) / modules;
  if (module < kLeastModule || module > kMostModule) return 0;
  const double tolerance = 0.3 * module + 0.6;
  for (int i = 2; i < shape.Count; ++i) {
    const double expected = module * (shape.Edges[i] - shape.Edges[i % 2]);
    if (std::abs(edge_at(i) - edge_at(i % 2) - expected) > tolerance) return 0;
  }
  const double growth = edge_at(1) - edge_at(0) - module;  // of spaces
  return std::abs(growth) < 0.8 * module + 0.5 ? module : 0;
}

// The lines of a picture that run one way, and the seeds found on them.
class SeedSearch {
 public:
  // `along` and `across` have the length 1; each line lies farther `across` than the one before.
  SeedSearch(Vector2 along, Vector2 across, const DarkPixels& picture, std::vector<GuardSeed>& seeds)
      : along_(along),
        across_(across),
        chains_(std::min(0.0, along.X) * picture.Width(), picture.Width() + picture.Height(), 4),
        seeds_(seeds) {}

  void SearchGuards(std::span<const int32_t> edges, const PixelWay& way) {
    SearchShape<0, 1>(edges, way);
    SearchShape<0, -1>(edges, way);
    SearchShape<1, 1>(edges, way);
    SearchShape<1, -1>(edges, way);
  }

  void SearchRowAddresses(std::span<const int32_t> edges, const PixelWay& way) {
    constexpr int kElements = 6;
    constexpr int kModules = 10;
    constexpr int kShortest = static_cast<int>(kLeastAddressModule * kModules);
    constexpr int kLongest = static_cast<int>(kMostModule * kModules) + 1;
    const int count = static_cast<int>(edges.size());
    for (int i = 0; i + kElements < count; ++i) {
      // Read to the right, the first bar begins at an even edge; read to the left, at an odd one.
      const int step = i % 2 == 0 ? 1 : -1;
      const int first = step > 0 ? i : i + kElements;
      auto edge_at = [&](int k) { return step * edges[first + step * k]; };
      const int length = edges[i + kElements] - edges[i];
      // Tested together, as in noise no test's outcome can be foreseen.
      const int passed = (length >= kShortest) + (length <= kLongest) +
                         ((edge_at(1) - edge_at(0)) * kModules >= length) +
                         ((edge_at(2) - edge_at(0)) * kModules >= 2 * length);
      if (passed < 4) continue;
      const double module = static_cast<double>(length) / kModules;
      const bool has_quiet_zone = first - step < 0 || first - step >= count || edge_at(0) - edge_at(-1) > 0.8 * module;
      if (has_quiet_zone && LooksLikeRowAddress(edge_at, module)) {
        Add(Guard::SideRowAddress, way, edges[first], step, module, 0, kNeededAddressLines);
      }
    }
  }

 private:
  // `kStep` is 1 for symbols whose rows are read along the line, -1 for those read the other way.
  template <int kShape, int kStep>
  void SearchShape(std::span<const int32_t> edges, const PixelWay& way) {
    constexpr const Shape& kSought = kShapes[kShape];
    constexpr int kLast = kSought.Count - 1;
    constexpr int kModules = kSought.Edges[kLast];
    constexpr int kShortest = static_cast<int>(kLeastModule * kModules);
    constexpr int kLongest = static_cast<int>(kMostModule * kModules) + 1;
    const int count = static_cast<int>(edges.size());
    // Read to the right, the wide bar ends at an odd edge; read to the left, at an even one.
    const int begin = kStep > 0 ? 1 : kLast + kLast % 2;
    const int end = kStep > 0 ? count - kLast : count - 1;
    for (int first = begin; first < end; first += 2) {
      const int32_t* edge = edges.data() + first;
      const int length = kStep * (edge[kStep * kLast] - edge[0]);
      const int widest = kStep * (edge[kStep * (kSought.WidestSpace + 1)] - edge[kStep * kSought.WidestSpace]);
      // Tested together, as in noise no test's outcome can be foreseen.
      const int passed = (length >= kShortest) + (length <= kLongest) + (widest * kModules >= 2 * length);
      if (passed < 3) continue;
      const double module = MatchShape(kSought, [&](int k) { return kStep * edge[kStep * k]; });
      if (module == 0 || kStep * (edge[0] - edge[-kStep]) < 1.5 * module) continue;
      Add(kSought.Kind, way, edge[0], kStep, module, kSought.WideBar, kNeededLines);
    }
  }

  // No element is wide, and the first bar is never narrow.
  template <typename EdgeAt>
  static bool LooksLikeRowAddress(EdgeAt edge_at, double module) {
    const double tolerance = 0.25 * module + 0.5;
    auto is_between = [&](int distance, int least, int most) {
      return distance > least * module - tolerance && distance < most * module + tolerance;
    };
    return is_between(edge_at(1) - edge_at(0), 2, 4) && is_between(edge_at(2) - edge_at(0), 3, 6) &&
           is_between(edge_at(4) - edge_at(2), 2, 5) && is_between(edge_at(6) - edge_at(4), 2, 5);
  }

  // `edge` is the one that was found, `modules_before` how far behind the beginning of the guard it lies.
  void Add(Guard kind, const PixelWay& way, int edge, int step, double module, int modules_before, int needed_lines) {
    const Vector2 place = way.Start + edge * way.Step;
    module *= Length(way.Step);
    const HitChains::Chain chain =
        chains_.Add(2 * (kind == Guard::Stop) + (step < 0), Dot(place, across_), Dot(place, along_), module);
    if (chain.Count % kLinesPerSeed != needed_lines) return;
    const Vector2 middle = chain.Line * across_ + chain.Place * along_;
    // Measured at right angles to the bars.
    const double cosine = 1 / std::sqrt(1 + chain.Slope * chain.Slope);
    seeds_.push_back({kind, middle - step * modules_before * module * along_,
                      step * cosine * (along_ - chain.Slope * across_), cosine * module});
  }

  Vector2 along_;
  Vector2 across_;
  HitChains chains_;
  std::vector<GuardSeed>& seeds_;
};

template <typename Search>
std::vector<GuardSeed> FindSeeds(const DarkPixels& picture, Search search) {
  std::vector<GuardSeed> seeds;
  SeedSearch rows({1, 0}, {0, 1}, picture, seeds);
  SearchRows(picture, [&](std::span<const int32_t> edges, const PixelWay& way) { search(rows, edges, way); });
  ColumnSearchBuffers buffers;
  for (int lean : {0, 1, -1}) {
    const double length = std::sqrt(1 + lean * lean);
    SeedSearch columns({lean / length, 1 / length}, {1 / length, -lean / length}, picture, seeds);
    SearchColumns(picture, lean, buffers,
                  [&](std::span<const int32_t> edges, const PixelWay& way) { search(columns, edges, way); });
  }
  return seeds;
}

}  // namespace

std::vector<GuardSeed> FindPdf417Guards(const DarkPixels& picture) {
  return FindSeeds(picture, [](SeedSearch& search, std::span<const int32_t> edges, const PixelWay& way) {
    search.SearchGuards(edges, way);
  });
}

std::vector<GuardSeed> FindRowAddresses(const DarkPixels& picture) {
  return FindSeeds(picture, [](SeedSearch& search, std::span<const int32_t> edges, const PixelWay& way) {
    search.SearchRowAddresses(edges, way);
  });
}

}  // namespace tavix
