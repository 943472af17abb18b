#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>
#include <optional>
#include <span>

#include "base/point.h"
#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"

namespace tavix {

// Whether the modules of a symbol that are called dark are darker than the others, or lighter.
enum class Polarity { DarkOnLight, LightOnDark };

// A place where a picture in black and white shows a finder pattern: any straight line through its middle crosses it in
// the proportions 1 : 1 : 3 : 1 : 1, dark and light in turn, however the symbol lies.
struct FinderSighting {
  Vector2 Center;
  // A module in the direction of each line that shows the pattern.
  std::array<Vector2, 8> Modules;
  size_t LineCount;

  std::span<const Vector2> Outline() const { return {Modules.data(), LineCount}; }
  double LongestModule() const {
    double longest = 0;
    for (Vector2 module : Outline()) longest = std::max(longest, Length(module));
    return longest;
  }
};

// Whether five runs have about the proportions of a finder pattern: up to three quarters of a module may be missing
// from each or be too much, twice as much of the core.
inline bool HasFinderProportions(int first, int second, int core, int fourth, int fifth) {
  const int total = first + second + core + fourth + fifth;
  const int most = total * 3 / 4;  // sevenths of a pixel, as all that follows
  auto is_module = [&](int run) { return std::abs(7 * run - total) <= most + 2; };
  return std::abs(7 * core - 3 * total) <= 2 * most && is_module(first) && is_module(second) && is_module(fourth) &&
         is_module(fifth);
}

// Looks along eight lines through a pixel in a core that is `core_length` pixels long in its row. At most
// `most_missing` of them may not show the pattern; the row and the column always have to.
std::optional<FinderSighting> SightFinder(const DarkPixels& dark, Point core, int core_length, Polarity polarity,
                                          int most_missing);

}  // namespace tavix
