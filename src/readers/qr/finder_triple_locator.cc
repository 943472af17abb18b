#include "readers/qr/finder_triple_locator.h"

#include <algorithm>
#include <cmath>

#include "symbology/qr_tables.h"

namespace tavix {
namespace {

constexpr double kLeastSide = QrSide(1) - 4;
constexpr double kMostSide = QrSide(kQrMaxVersion) * 1.1;

// Which of a pattern's four directions leads to `place`, as a number of turns; -1 when none does.
int FindDirection(const FinderPattern& finder, Vector2 place) {
  constexpr double kTangent = 0.35;  // 19 degrees: on a bottle the patterns lean
  const Vector2 way = place - finder.Center;
  for (int quarters = 0; quarters < 4; ++quarters) {
    const Vector2 across = Turn(finder, quarters).Across;
    const double along = Dot(way, across);
    if (along > 0 && std::abs(Cross(way, across)) < kTangent * along) return quarters;
  }
  return -1;
}

struct Neighbour {
  int Index;
  FinderPattern Finder;  // turned so that Across leads away from the pattern whose neighbour it is
  double Side;           // of the symbol between both, in modules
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

double FindLongest(Vector2 way) { return std::max(std::abs(way.X), std::abs(way.Y)); }

}  // namespace

std::vector<FinderTriple> FindTriples(const std::vector<FinderPattern>& finders) {
  // Between the corners of a symbol there are hardly any other patterns, so the nearest ones will do.
  constexpr size_t kMostNeighbours = 8;
  constexpr double kMostDifference = 0.35;  // of both sides
  std::vector<FinderTriple> triples;
  std::array<std::vector<Neighbour>, 4> neighbours;  // by direction
  const int count = static_cast<int>(finders.size());
  for (int i = 0; i < count; ++i) {
    for (auto& some : neighbours) some.clear();
    for (int j = 0; j < count; ++j) {
      if (j == i) continue;
      const int away = FindDirection(finders[i], finders[j].Center);
      const int back = FindDirection(finders[j], finders[i].Center);
      if (away < 0 || back < 0) continue;
      const FinderPattern neighbour = Turn(finders[j], (back + 2) % 4);
      // Along a line that leads away from the camera, the modules between two places have the geometric mean of the
      // lengths at both.
      const double module = std::sqrt(Length(Turn(finders[i], away).Across) * Length(neighbour.Across));
      const double side = Length(finders[j].Center - finders[i].Center) / module + 7;
      if (side > kLeastSide && side < kMostSide) neighbours[away].push_back({j, neighbour, side});
    }
    for (auto& some : neighbours) {
      std::sort(some.begin(), some.end(), [](const Neighbour& a, const Neighbour& b) { return a.Side < b.Side; });
      if (some.size() > kMostNeighbours) some.resize(kMostNeighbours);
    }
    for (int direction = 0; direction < 4; ++direction) {
      for (const Neighbour& right : neighbours[direction]) {
        for (const Neighbour& below : neighbours[(direction + 1) % 4]) {
          // Around a bottle modules are larger between two patterns than at them, which makes that side seem longer.
          const double side = std::min(right.Side, below.Side);
          if (std::abs(right.Side - below.Side) > kMostDifference * side) continue;
          triples.push_back(
              {Turn(finders[i], direction), right.Finder, Turn(below.Finder, 3), side, {i, right.Index, below.Index}});
        }
      }
    }
  }
  std::stable_sort(triples.begin(), triples.end(),
                   [](const FinderTriple& a, const FinderTriple& b) { return a.Side < b.Side; });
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
    for (int j = i + 1; j < count; ++j) {
      if (is_used[i] || is_used[j]) continue;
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
