#include "readers/qr/finder_sighting.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>

namespace tavix {
namespace {

// A straight line of pixels: each step leads along, and every second one also aside.
struct Direction {
  Point Along;
  Point Aside;

  Vector2 Step() const { return {Along.X + Aside.X / 2.0, Along.Y + Aside.Y / 2.0}; }
};

constexpr Direction kAcross = {{1, 0}, {0, 0}};
constexpr Direction kDown = {{0, 1}, {0, 0}};
constexpr Direction kOthers[] = {{{1, 1}, {0, 0}},  {{1, -1}, {0, 0}}, {{1, 0}, {0, 1}},
                                 {{0, 1}, {-1, 0}}, {{0, 1}, {1, 0}},  {{1, 0}, {0, -1}}};

// All in steps of the line.
struct CrossSection {
  double Center;  // seen from the start
  double ModuleLength;
  int Imbalance;  // how much farther the pattern reaches on one side of the start
};

// Follows lines from a pixel in the core to both sides.
class LineWalker {
 public:
  // No core has more than `longest_core` pixels on either side of the start.
  LineWalker(const DarkPixels& dark, Polarity polarity, int longest_core)
      : dark_(dark),
        stride_(dark.Height() > 1 ? dark.Row(1) - dark.Row(0) : 0),
        core_color_(polarity == Polarity::DarkOnLight),
        longest_core_(longest_core) {}

  // The pattern along a line through `start`, if it shows it.
  std::optional<CrossSection> Cross(Point start, const Direction& direction) const {
    Ends before, behind;
    if (!Walk(start, direction, -1, before) || !Walk(start, direction, 1, behind)) return std::nullopt;
    // Without a quiet zone one of the outer runs goes on into dark surroundings.
    const int outer = std::min(before[2] - before[1], behind[2] - behind[1]);
    const int core = before[0] + behind[0] - 1;
    if (!HasFinderProportions(outer, before[1] - before[0], core, behind[1] - behind[0], outer)) return std::nullopt;
    // From the ends of the core, of the light ring and of the dark one: 3, 5 and 7 modules.
    const int inner = before[1] + behind[1] - 1;
    return CrossSection{(behind[0] - before[0]) / 2.0, (core + inner + (inner + 2 * outer)) / 15.0,
                        std::abs(before[1] - behind[1])};
  }

 private:
  using Ends = std::array<int, 3>;  // of the core and both rings

  // False when the core and the ring around it don't end.
  bool Walk(Point start, const Direction& direction, int sign, Ends& ends) const {
    const ptrdiff_t along = sign * (direction.Along.Y * stride_ + direction.Along.X);
    const ptrdiff_t steps[2] = {along, along + sign * (direction.Aside.Y * stride_ + direction.Aside.X)};
    const int room = std::min(CountSteps(start.X, dark_.Width(), sign * direction.Along.X, sign * direction.Aside.X),
                              CountSteps(start.Y, dark_.Height(), sign * direction.Along.Y, sign * direction.Aside.Y));
    const uint8_t* pixel = dark_.Row(start.Y) + start.X;
    int place = 0;
    for (int ring = 0; ring < 3; ++ring) {
      const int color = core_color_ ^ (ring & 1);
      const int most = ring == 0 ? longest_core_ : 2 * longest_core_ / 3 + 2;
      const int end = std::min(place + most + 1, room);
      while (place < end && *pixel == color) pixel += steps[place++ & 1];
      if (ring < 2 && place == end) return false;
      ends[ring] = place;
    }
    return ends[0] > 0;
  }

  // How many pixels of a line lie inside the picture, along one of its axes.
  static int CountSteps(int place, int length, int along, int aside) {
    constexpr int kAll = 1 << 30;
    if (along + aside == 0) return kAll;
    const int pixels = along + aside < 0 ? place + 1 : length - place;
    return along != 0 ? pixels : 2 * pixels - 1;
  }

  const DarkPixels& dark_;
  ptrdiff_t stride_;
  int core_color_;
  int longest_core_;
};

}  // namespace

std::optional<FinderSighting> SightFinder(const DarkPixels& dark, Point core, int core_length, Polarity polarity,
                                          int most_missing) {
  const LineWalker walker(dark, polarity, 3 * core_length);
  Point place = core;
  const auto column = walker.Cross(place, kDown);
  if (!column) return std::nullopt;
  const double middle = place.Y + 0.5 + column->Center;
  place.Y = static_cast<int>(middle);
  const auto row = walker.Cross(place, kAcross);
  if (!row) return std::nullopt;
  const double center = place.X + 0.5 + row->Center;
  place.X = static_cast<int>(center);

  // Texture shows the pattern along some lines, but hardly ever along all.
  constexpr double kMostImbalance = 0.75;  // modules
  FinderSighting sighting{{center, middle}, {Vector2{row->ModuleLength, 0}, Vector2{0, column->ModuleLength}}, 2};
  int missing = 0;
  for (const Direction& direction : kOthers) {
    const auto line = walker.Cross(place, direction);
    if (line && line->Imbalance <= 1 + kMostImbalance * line->ModuleLength) {
      sighting.Modules[sighting.LineCount++] = line->ModuleLength * direction.Step();
    } else if (++missing > most_missing) {
      return std::nullopt;
    }
  }
  return sighting;
}

}  // namespace tavix
