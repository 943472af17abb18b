#include "readers/pdf417/guard_finder.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>

#include "readers/pdf417/guard_marks.h"
#include "readers/pdf417/hit_chains.h"
#include "readers/pdf417/line_search.h"
#include "readers/pdf417/row_addresses.h"

namespace tavix {
namespace {

// Lines that cross a guard at fitting places, one after another. A long guard gives more seeds, as the first one may
// lie at a bad place.
constexpr int kNeededLines = 2;
constexpr int kNeededAddressLines = 3;  // much looks like row addresses
constexpr int kLinesPerSeed = 6;

// What FindGuards is asked for.
struct Sought {
  bool Guards;
  bool RowAddresses;
  double LeastModule;
};

// The lines of a picture that run one way, and the seeds found on them.
class SeedSearch {
 public:
  // `along` and `across` have the length 1; each line lies farther `across` than the one before.
  SeedSearch(Vector2 along, Vector2 across, const DarkPixels& picture, const Sought& sought,
             std::vector<GuardSeed>& seeds)
      : along_(along),
        across_(across),
        sought_(sought),
        chains_(std::min(0.0, along.X) * picture.Width(), picture.Width() + picture.Height(), kKinds),
        seeds_(seeds) {}

  void SearchLine(std::span<const int32_t> edges, const PixelWay& way) {
    line_ = Dot(way.Start, across_);
    start_ = Dot(way.Start, along_);
    pixel_ = Length(way.Step);
    marks_.SetLine(edges);
    if (sought_.Guards) SearchGuards(edges);
    if (sought_.RowAddresses) SearchRowAddresses(edges);
  }

 private:
  static constexpr int kKinds = 6;  // three guards, each read to the right or to the left

  void SearchGuards(std::span<const int32_t> edges) {
    marks_.MarkGuards();
    marks_.ForEach([&](int edge, int mark) {
      const GuardShape& shape = kGuardShapes[mark / 2];
      const int last = shape.Count - 1;
      const int step = mark % 2 == 0 ? 1 : -1;
      const int first = step > 0 ? edge : edge + last;
      auto edge_at = [&](int k) { return step * edges[first + step * k]; };
      const double module = static_cast<double>(edge_at(last) - edge_at(last % 2)) / shape.Modules();
      const double growth = edge_at(1) - edge_at(0) - module;  // of spaces
      if (std::abs(growth) > 0.8 * module + 0.5 || edge_at(0) - edge_at(-1) < 1.5 * module) return;
      Add(shape.Kind, edges[first], step, module, shape.WideBar, 0);
    });
  }

  void SearchRowAddresses(std::span<const int32_t> edges) {
    static const RowAddressWidths widths;
    constexpr int kElements = RowAddressWidths::kElements;
    marks_.MarkRowAddresses();
    marks_.ForEach([&](int edge, int mark) {
      const int step = mark == 0 ? 1 : -1;
      const int first = step > 0 ? edge : edge + kElements;
      const RowAddresses addresses = widths.Find([&](int k) { return step * edges[first + step * k]; });
      if (addresses == 0) return;
      const double module = static_cast<double>(edges[edge + kElements] - edges[edge]) / RowAddressWidths::kModules;
      Add(Guard::SideRowAddress, edges[first], step, module, 0, addresses);
    });
  }

  // `edge` is the one that was found, `modules_before` how far behind the beginning of the guard it lies.
  void Add(Guard kind, int edge, int step, double module, int modules_before, RowAddresses addresses) {
    module *= pixel_;
    if (module < sought_.LeastModule) return;
    const int address_step = step * Cross(along_, across_) > 0 ? 1 : -1;
    HitChains::Hit& hit = chains_.Add(2 * static_cast<int>(kind) + (step < 0), line_, start_ + edge * pixel_, module,
                                      addresses, address_step);
    const int needed_lines = kind == Guard::SideRowAddress ? kNeededAddressLines : kNeededLines;
    // Stripes look like the same row address everywhere.
    if (hit.Count < std::max(needed_lines, hit.CountOfSeed) || hit.Common != 0) return;
    hit.CountOfSeed = hit.Count + kLinesPerSeed;
    const Vector2 middle = 0.5 * ((hit.Line + hit.FirstLine) * across_ + (hit.Place + hit.FirstPlace) * along_);
    // Measured at right angles to the bars.
    const double slope = hit.Slope();
    const double cosine = 1 / std::sqrt(1 + slope * slope);
    seeds_.push_back({kind, middle - step * modules_before * module * along_,
                      step * cosine * (along_ - slope * across_), cosine * module});
  }

  Vector2 along_;
  Vector2 across_;
  const Sought& sought_;
  HitChains chains_;
  GuardMarks marks_;
  std::vector<GuardSeed>& seeds_;
  // The line that is searched: where it lies and begins, and the distance of its pixels.
  double line_ = 0;
  double start_ = 0;
  double pixel_ = 1;
};

}  // namespace

std::vector<GuardSeed> FindGuards(const DarkPixels& picture, BarCodeReadType types, double least_module) {
  const Sought sought = {HasAny(types, BarCodeReadType::Pdf417 | BarCodeReadType::MacroPdf417),
                         HasAny(types, BarCodeReadType::MicroPdf417), least_module};
  std::vector<GuardSeed> seeds;
  LineSearch lines(picture);
  SeedSearch rows({1, 0}, {0, 1}, picture, sought, seeds);
  lines.SearchRows([&](std::span<const int32_t> edges, const PixelWay& way) { rows.SearchLine(edges, way); });
  for (int lean : {0, 1, -1}) {
    const double length = std::sqrt(1 + lean * lean);
    SeedSearch columns({lean / length, 1 / length}, {1 / length, -lean / length}, picture, sought, seeds);
    lines.SearchColumns(lean,
                        [&](std::span<const int32_t> edges, const PixelWay& way) { columns.SearchLine(edges, way); });
  }
  return seeds;
}

}  // namespace tavix
