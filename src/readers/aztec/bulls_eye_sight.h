#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "imaging/dark_pixels.h"

namespace tavix {

// What a line of pixels shows of a bull's-eye: seven runs of equal length, the core and three rings on either side of
// it. A reflection may hide the core together with the ring around it, or all on one side of the core.
enum class Sight : uint8_t { Whole, FirstHalf, SecondHalf, OnlyRings, NoRings, NoCore };

struct CrossSection {
  Sight What;
  double Center;
  double ModuleLength;
};

// Judges the runs of a whole row.
class RowSights {
 public:
  static constexpr double kLeastModule = 1.5;  // pixels
  static constexpr double kMostModule = 6;

  // `edges` are those of DarkPixels::FindEdges, and stay in use. Halves need modules of `least_half` pixels.
  void Look(std::span<const int32_t> edges, double least_half);

  // Where in `edges` the next run begins that may be a core, from that one on; their number when there is none.
  size_t FindCore(size_t from) const;
  CrossSection Get(size_t core) const;

 private:
  std::span<const int32_t> edges_;
  std::vector<int16_t> runs_;
  std::vector<uint8_t> sights_;  // a bit for each that fits; of the runs from the fourth one on, with zeros behind them
};

// The same along any line of pixels, seen from one that may lie in the core: it does not when its run is longer than
// `longest_core`.
CrossSection CrossBullsEye(const DarkPixels::Line& line, int start, int longest_core, int longest_ring);

}  // namespace tavix
