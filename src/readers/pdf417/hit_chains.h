#pragma once

#include <cmath>
#include <cstddef>
#include <vector>

#include "readers/pdf417/line_search.h"
#include "readers/pdf417/row_addresses.h"

namespace tavix {

// Gathers what parallel lines found: where the places continue each other, something runs across the lines.
class HitChains {
 public:
  // Where a line is crossed, and the lines before that were crossed likewise.
  struct Hit {
    float Line = 0;
    float Place = 0;
    float Module = 0;
    int Count = 0;  // of lines, one after another
    float FirstLine = 0;
    float FirstPlace = 0;
    int CountOfSeed = 0;         // lines that make the next seed
    RowAddresses Addresses = 0;  // that may stand there; none for guards
    RowAddresses Common = 0;     // that may stand at all of the lines

    float Slope() const { return Count == 1 ? 0 : (Place - FirstPlace) / (Line - FirstLine); }
  };

  // Places lie between `first` and `end`. `kinds` are found apart from each other.
  HitChains(double first, double end, int kinds)
      : first_(static_cast<float>(first)),
        kinds_(kinds),
        last_hits_(static_cast<size_t>(kinds) * (static_cast<size_t>((end - first) / kBucket) + 4)) {}

  // Adds a hit of which place, module and addresses are known. `line` grows from line to line. `address_step` is 1
  // where row addresses ascend with the lines, else -1.
  Hit& Add(int kind, float line, float place, float module, RowAddresses addresses, int address_step) {
    constexpr float kPatience = 1.5f * LineSearch::kLineStep;
    constexpr float kMostGrowth = 0.15f;
    Hit hit{line, place, module, 1, line, place, 0, addresses, addresses};
    const int bucket = static_cast<int>((place - first_) / kBucket) + 1;
    for (int i = bucket - 1; i <= bucket + 1; ++i) {
      const Hit& last = last_hits_[kinds_ * i + kind];
      const float lines = line - last.Line;
      if (last.Count < hit.Count || lines <= 0 || lines > kPatience) continue;
      // Straight on, once it is known where that is.
      const bool has_slope = last.Line - last.FirstLine >= kPatience;
      const float slope = has_slope ? last.Slope() : 0;
      const float reach = has_slope ? 0.2f * lines + 1 : 1.1f * lines + 1;
      if (std::abs(place - last.Place - slope * lines) > reach) continue;
      if (std::abs(module - last.Module) > kMostGrowth * module) continue;
      const RowAddresses following = addresses & AddNextAddresses(last.Addresses, address_step);
      if (addresses != 0 && following == 0) continue;
      hit.Count = last.Count + 1;
      hit.FirstLine = last.FirstLine;
      hit.FirstPlace = last.FirstPlace;
      hit.CountOfSeed = last.CountOfSeed;
      hit.Addresses = following;
      hit.Common = last.Common & addresses;
    }
    return last_hits_[kinds_ * bucket + kind] = hit;
  }

 private:
  static constexpr int kBucket = 8;  // pixels

  float first_;
  int kinds_;
  std::vector<Hit> last_hits_;  // by place on the line, then by kind
};

}  // namespace tavix
