#pragma once

#include <vector>

#include "base/rectangle.h"
#include "readers/location/oriented_box.h"

namespace tavix {

// Some narrow boxes across a region with bars at an angle, one beside the other along the bars.
std::vector<OrientedBox> LayBands(const Rectangle& region, double angle);

}  // namespace tavix
