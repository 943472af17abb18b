#include "readers/qr/finder_triple_locator.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "readers/qr/finder_index.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace {

constexpr double kLeastSide = QrSide(1) - 4;
constexpr double kMostSide = QrSide(kQrMaxVersion) * 1.1;

// Which of a pattern's four directions leads to `place`, as a number of turns; -1 when none does.
int FindDirection(const FinderPattern& finder, Vector2 place) {
  constexpr double kTangent = 0.35;  // 19 degrees: on a bottle the patterns lean
  const Vector2 way = place - finder.Center;
  int quarters = 0;
  for (Vector2 side : {finder.Across, finder.Down}) {
    const double along = Dot(way, side);
    if (std::abs(Cross(way, side)) < kTangent * std::abs(along)) return along > 0 ? quarters : quarters + 2;
    ++quarters;
  }
  return -1;
}

struct Neighbour {
  int Index;
  int Turns;    // that make its Across lead away from the pattern whose neighbour it is
  double Side;  // of the symbol between both, in modules
};

// A place in modules from the center of a pattern.
Vector2 ToModules(const FinderPattern& finder, Vector2 place) {
  const Vector2 way = place - finder.Center;
  const double area = Cross(finder.Across, finder.Down);
  return {Cross(way, finder.Down) / area, Cross(finder.Across, way) / area};
}

// The pattern turned so that Across leads into about this direction.
FinderPattern TurnAlong(const FinderPattern& finder, Vector2 direction) {
  FinderPattern best = finder;
  for (int quarters = 1; quarters < 4; ++quarters) {
    const FinderPattern turned = Turn(finder, quarters);
    if (Dot(turned.Across, direction) > Dot(best.Across, direction)) best = turned;
  }
  return best;
}

// By direction, the nearest first.
using Neighbours = std::array<std::vector<Neighbour>, 4>;

// Those that may be corners of the same symbol.
Neighbours FindNeighbours(const std::vector<FinderPattern>& finders, const FinderIndex& index, int i) {
  // Between the corners of a symbol there are hardly any other patterns, so the nearest ones will do.
  constexpr size_t kEnough = 4;
  constexpr double kFarthest = 2 * kMostSide;  // modules of this pattern, which may be the smaller one
  constexpr int kCrowd = 1000;                 // patterns around a corner of a symbol: what is farther away is no part
  const FinderPattern& finder = finders[i];
  Neighbours neighbours;
  for (double reach = 2 * kLeastSide;; reach *= 2) {
    for (auto& some : neighbours) some.clear();
    int seen = 0;
    index.VisitAround(finder.Center, reach * finder.ModuleSize(), [&](int j) {
      ++seen;
      if (j == i) return;
      const int away = FindDirection(finder, finders[j].Center);
      const int back = FindDirection(finders[j], finder.Center);
      if (away < 0 || back < 0) return;
      // Along a line that leads away from the camera, the modules between two places have the geometric mean of the
      // lengths at both.
      const double module = std::sqrt(Length(away % 2 == 0 ? finder.Across : finder.Down) *
                                      Length(back % 2 == 0 ? finders[j].Across : finders[j].Down));
      const double side = Length(finders[j].Center - finder.Center) / module + 7;
      if (side > kLeastSide && side < kMostSide) neighbours[away].push_back({j, (back + 2) % 4, side});
    });
    const bool has_enough = std::all_of(neighbours.begin(), neighbours.end(),
                                        [](const std::vector<Neighbour>& some) { return some.size() >= kEnough; });
    if (has_enough || reach >= kFarthest || seen > kCrowd) break;
  }
  for (auto& some : neighbours) {
    std::sort(some.begin(), some.end(), [](const Neighbour& a, const Neighbour& b) {
      return std::tie(a.Side, a.Index) < std::tie(b.Side, b.Index);
    });
    if (some.size() > kEnough) some.resize(kEnough);
  }
  return neighbours;
}

double FindLongest(Vector2 way) { return std::max(std::abs(way.X), std::abs(way.Y)); }

void SortByRank(std::vector<TripleSketch>& triples) {
  std::stable_sort(triples.begin(), triples.end(),
                   [](const TripleSketch& a, const TripleSketch& b) { return a.Rank < b.Rank; });
}

}  // namespace

FinderTriple TripleSketch::Draw(const std::vector<FinderPattern>& finders) const {
  auto turn = [&](int corner) { return Turn(finders[Finders[corner]], Turns[corner]); };
  return {turn(0), turn(1), turn(2), Side, Finders};
}

std::vector<TripleSketch> FindTriples(const std::vector<FinderPattern>& finders) {
  constexpr double kMostDifference = 0.35;  // of both sides
  constexpr size_t kMostAtOneCorner = 8;    // only wallpapers of patterns have more
  FinderIndex index;
  for (size_t i = 0; i < finders.size(); ++i) index.Add(static_cast<int>(i), finders[i].Center);
  std::vector<TripleSketch> triples;
  std::vector<TripleSketch> own;
  for (int i = 0; i < static_cast<int>(finders.size()); ++i) {
    const Neighbours neighbours = FindNeighbours(finders, index, i);
    own.clear();
    for (int direction = 0; direction < 4; ++direction) {
      for (const Neighbour& right : neighbours[direction]) {
        for (const Neighbour& below : neighbours[(direction + 1) % 4]) {
          // Around a bottle modules are larger between two patterns than at them, which makes that side seem longer.
          const double side = std::min(right.Side, below.Side);
          const double difference = std::abs(right.Side - below.Side);
          if (difference > kMostDifference * side) continue;
          own.push_back({{i, right.Index, below.Index},
                         {direction, right.Turns, (below.Turns + 3) % 4},
                         side,
                         side + 2 * difference});
        }
      }
    }
    SortByRank(own);
    if (own.size() > kMostAtOneCorner) own.resize(kMostAtOneCorner);
    triples.insert(triples.end(), own.begin(), own.end());
  }
  SortByRank(triples);
  return triples;
}

std::vector<IncompleteTriple> FindIncompleteTriples(const std::vector<FinderPattern>& finders,
                                                    const std::vector<bool>& is_used) {
  constexpr size_t kMost = 5000;           // only pages full of patterns that are no symbols have more
  constexpr double kMostDeviation = 0.25;  // of the way between both patterns
  constexpr Vector2 kCorners[] = {{0, 0}, {1, 0}, {0, 1}};
  constexpr FinderPattern FinderTriple::*kPatterns[] = {&FinderTriple::TopLeft, &FinderTriple::TopRight,
                                                        &FinderTriple::BottomLeft};
  std::vector<IncompleteTriple> triples;
  const int count = static_cast<int>(finders.size());
  for (int i = 0; i < count && triples.size() < kMost; ++i) {
    if (is_used[i]) continue;
    for (int j = i + 1; j < count; ++j) {
      if (is_used[j]) continue;
      const double length = std::sqrt(FindLongest(ToModules(finders[i], finders[j].Center)) *
                                      FindLongest(ToModules(finders[j], finders[i].Center)));
      const double side = length + 7;
      if (!(side > kLeastSide && side < kMostSide)) continue;
      for (int quarters = 0; quarters < 4; ++quarters) {
        const FinderPattern first = Turn(finders[i], quarters);
        const FinderPattern second = TurnAlong(finders[j], first.Across);
        const Vector2 way = ToModules(first, second.Center);
        for (int corner : {0, 1, 2}) {
          for (int other : {0, 1, 2}) {
            const Vector2 expected = FindLongest(way) * (kCorners[other] - kCorners[corner]);
            if (other == corner || FindLongest(way - expected) > kMostDeviation * FindLongest(way)) continue;
            const int missing = 3 - corner - other;
            const Vector2 from_first = length * (kCorners[missing] - kCorners[corner]);
            const Vector2 from_second = length * (kCorners[missing] - kCorners[other]);
            FinderTriple triple{{}, {}, {}, side, {i, j, i}};
            triple.*kPatterns[corner] = first;
            triple.*kPatterns[other] = second;
            triple.*kPatterns[missing] = {
                0.5 * (first.At(from_first.X, from_first.Y) + second.At(from_second.X, from_second.Y)),
                0.5 * (first.Across + second.Across), 0.5 * (first.Down + second.Down)};
            triples.push_back({triple, kPatterns[missing]});
          }
        }
      }
    }
  }
  std::stable_sort(triples.begin(), triples.end(),
                   [](const IncompleteTriple& a, const IncompleteTriple& b) { return a.Triple.Side < b.Triple.Side; });
  return triples;
}

}  // namespace tavix
