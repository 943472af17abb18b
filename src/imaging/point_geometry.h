#pragma once

#include "base/point.h"
#include "imaging/gray_image.h"

namespace tavix {

// Follows the edge of a bar, or of a space, to its end.
namespace PointGeometry {

// From a point as far as pixels of its kind go, down for step 1 or up for step -1; where the way is blocked, one pixel
// aside (to the left first) if the way there is open. Dark is below the threshold, or below 128 when that is not
// positive. The walk never leaves the image.
Point FollowEdgeVertical(Point point, int step, const GrayImage& image, int threshold);
// The same to the right for step 1 or to the left for step -1, stepping aside upwards first.
Point FollowEdgeHorizontal(Point point, int step, const GrayImage& image, int threshold);

}  // namespace PointGeometry
}  // namespace tavix
