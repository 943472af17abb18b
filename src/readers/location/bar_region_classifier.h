#pragma once

#include <cstdint>
#include <vector>

#include "imaging/gray_image.h"
#include "readers/location/bar_region.h"
#include "readers/location/skeleton_graph.h"

namespace tavix {

// Tells bars from other dark regions.
class BarRegionClassifier {
 public:
  // Keeps a reference to the black-and-white image that holds the regions.
  explicit BarRegionClassifier(const GrayImage& binary) : binary_(binary) {}

  // Finds out how the bars of a region lie, from the pieces of its outline, and whether it looks like bars. Needs the
  // region's extremes and pixel count, fills in the rest except for the outline.
  bool Classify(const SkeletonGraph& skeleton, BarRegion& region);

 private:
  struct Columns {
    int64_t DarkPixels = 0;
    int64_t Pixels = 0;
    int Count = 0;
    int Light = 0;      // mostly light ones
    int LightRuns = 0;  // groups of neighbouring ones
  };
  Columns CountColumns(const OrientedBox& box);

  const GrayImage& binary_;
  std::vector<uint8_t> row_;
  std::vector<int32_t> dark_counts_;
};

}  // namespace tavix
