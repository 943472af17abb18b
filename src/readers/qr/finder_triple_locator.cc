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
  constexpr double kTangent = 0.2;  // 11 degrees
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

}  // namespace

std::vector<FinderTriple> FindTriples(const std::vector<FinderPattern>& finders) {
  // Between the corners of a symbol there are hardly any other patterns, so the nearest ones will do.
  constexpr size_t kMostNeighbours = 8;
  constexpr double kMostDifference = 0.15;  // of both sides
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
          const double side = (right.Side + below.Side) / 2;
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

}  // namespace tavix
