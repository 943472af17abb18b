#pragma once

#include <vector>

#include "base/point.h"

namespace tavix {

// Whether the quadrilaterals of two results share a part of the picture. Touching counts; each needs four corners.
bool QuadsOverlap(const std::vector<Point>& a, const std::vector<Point>& b);

}  // namespace tavix
