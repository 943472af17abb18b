#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "imaging/gray_image.h"
#include "imaging/vector2.h"
#include "readers/postal/bar_finder.h"
#include "readers/postal/bar_text.h"

namespace tavix {

// A bar of which a stamp or a scratch hides whether it ascends or descends.
struct DoubtfulBar {
  size_t Index;
  char Other;  // the second best letter
};

struct TracedBars {
  BarText Text;
  std::vector<DoubtfulBar> Doubts;  // the greatest first
  // Where the upper and lower edges of the symbol cross each bar, as the text has them upright.
  std::vector<Vector2> Tops;
  std::vector<Vector2> Bottoms;
};

// Follows a row of neighbouring bars to both ends of its symbol, also under a stamp, and measures how far each bar
// reaches up and down. None when the bars don't differ as those of postal codes do.
std::optional<TracedBars> TraceBars(const GrayImage& image, const std::vector<Bar>& row);

}  // namespace tavix
