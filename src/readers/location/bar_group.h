#pragma once

#include <vector>

#include "readers/location/bar_region.h"
#include "readers/location/oriented_box.h"

namespace tavix {

// Parallel bars side by side: a barcode, a part of one, or a line of text.
struct BarGroup {
  std::vector<BarRegion*> Members;
  double Angle = 0;  // of the bars, in radians
  OrientedBox Box;
  int BarCount = 1;
};

}  // namespace tavix
