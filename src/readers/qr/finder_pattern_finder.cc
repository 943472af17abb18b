#include "readers/qr/finder_pattern_finder.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>

#include "readers/qr/finder_geometry.h"
#include "readers/qr/finder_index.h"

namespace tavix {
namespace {

// How much of a module may be missing from a run or be too much, in quarters; twice as much of the core.
enum Tolerance { kStrict = 3, kLoose = 4 };

// Whether five runs have about the proportions 1 : 1 : 3 : 1 : 1.
bool HasFinderProportions(int first, int second, int core, int fourth, int fifth, Tolerance tolerance) {
  const int total = first + second + core + fourth + fifth;
  const int most = total * tolerance / 4;  // sevenths of a pixel, as all that follows
  auto is_module = [&](int run) { return std::abs(7 * run - total) <= most + 2; };
  return std::abs(7 * core - 3 * total) <= 2 * most && is_module(first) && is_module(second) && is_module(fourth) &&
         is_module(fifth);
}

struct CrossSection {
  double Center;
  double ModuleLength;
};

// The pattern along a line of pixels, seen from one in its core, which has at most `longest_core` pixels on either
// side.
std::optional<CrossSection> CrossFinder(const DarkPixels::Line& line, int start, int longest_core,
                                        Tolerance tolerance) {
  const auto [is_dark, length] = line;
  if (!is_dark[start]) return std::nullopt;
  int ends[2][3];
  for (int side = 0; side < 2; ++side) {
    const int step = side == 0 ? -1 : 1;
    int place = start;
    for (int ring = 0; ring < 3; ++ring) {
      const int limit = ring == 0 ? longest_core : 2 * longest_core / 3 + 2;
      int count = 0;
      while (place >= 0 && place < length && is_dark[place] == (ring != 1) && count <= limit) {
        place += step;
        ++count;
      }
      if (ring < 2 && count > limit) return std::nullopt;
      if (ring < 2 && (place < 0 || place >= length)) return std::nullopt;
      ends[side][ring] = place;
    }
  }
  // Without a quiet zone one of the outer runs goes on into dark surroundings.
  const int outer = std::min(ends[0][1] - ends[0][2], ends[1][2] - ends[1][1]);
  if (!HasFinderProportions(outer, ends[0][0] - ends[0][1], ends[1][0] - ends[0][0] - 1, ends[1][1] - ends[1][0], outer,
                            tolerance)) {
    return std::nullopt;
  }
  return CrossSection{(ends[0][0] + 1 + ends[1][0]) / 2.0, (ends[1][1] - ends[0][1] - 1 + 2 * outer) / 7.0};
}

// A place where all lines that were looked at show the pattern.
struct Sighting {
  Vector2 Center;
  double Across;  // the length of a module along the row and along the column
  double Down;
};

// `edges` are the first six edges of five runs in row y, from a dark one on.
std::optional<Sighting> LookCloser(const DarkPixels& dark, const int32_t* edges, int y) {
  const int core = edges[3] - edges[2];
  if (core < 3 || !HasFinderProportions(edges[1] - edges[0], edges[2] - edges[1], core, edges[4] - edges[3],
                                        edges[5] - edges[4], kStrict)) {
    return std::nullopt;
  }
  const int longest = 3 * core;
  const int x = (edges[2] + edges[3]) / 2;
  const auto column = CrossFinder(dark.GetColumn(x), y, longest, kStrict);
  if (!column) return std::nullopt;
  const int middle = static_cast<int>(column->Center);
  const auto row = CrossFinder(dark.GetRow(middle), x, longest, kStrict);
  if (!row) return std::nullopt;
  // Most of what is left is texture, which shows along the diagonals.
  const int center = static_cast<int>(row->Center);
  const int before = std::min(center, middle);
  const int below = std::min(center, dark.Height() - 1 - middle);
  if (!CrossFinder(dark.GetFallingLine(center - before, middle - before), before, longest, kLoose) &&
      !CrossFinder(dark.GetRisingLine(center - below, middle + below), below, longest, kLoose)) {
    return std::nullopt;
  }
  return Sighting{{row->Center, column->Center}, row->ModuleLength, column->ModuleLength};
}

// The patterns that were found, each once.
class KnownFinders {
 public:
  void Add(const FinderPattern& finder) {
    index_.Add(static_cast<int>(finders_.size()), finder.Center);
    finders_.push_back(finder);
    reach_ = std::max(reach_, GetReach(finder));
  }
  bool Contain(Vector2 place) const {
    bool is_known = false;
    index_.VisitAround(place, reach_, [&](int i) {
      is_known = is_known || Length(place - finders_[i].Center) < GetReach(finders_[i]);
    });
    return is_known;
  }
  size_t Count() const { return finders_.size(); }

 private:
  static double GetReach(const FinderPattern& finder) { return 2.5 * finder.ModuleSize(); }

  std::vector<FinderPattern> finders_;
  FinderIndex index_;
  double reach_ = 0;
};

}  // namespace

std::vector<FinderPattern> FindFinderPatterns(const GrayImage& image, const DarkPixels& dark,
                                              const std::vector<FinderPattern>& known) {
  constexpr size_t kMost = 30'000;  // of 10,000 symbols
  if (image.Width < 7 || image.Height < 7) return {};
  KnownFinders all;
  for (const FinderPattern& finder : known) all.Add(finder);
  std::vector<int32_t> edge_places;
  std::vector<FinderPattern> finders;
  for (int y = 0; y < image.Height && all.Count() < kMost; ++y) {
    const std::span<const int32_t> edges = dark.FindEdges(y, edge_places);
    for (size_t i = 0; i + 5 < edges.size(); i += 2) {
      const std::optional<Sighting> sighting = LookCloser(dark, &edges[i], y);
      if (!sighting || all.Contain(sighting->Center)) continue;
      const auto finder = MeasureFinder(image, sighting->Center, sighting->Across, sighting->Down);
      if (!finder || all.Contain(finder->Center)) continue;
      all.Add(*finder);
      finders.push_back(*finder);
    }
  }
  return finders;
}

}  // namespace tavix
