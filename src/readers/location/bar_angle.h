#pragma once

#include "imaging/gray_image.h"
#include "readers/location/oriented_box.h"

namespace tavix {

// The angle of the bars in a box whose own angle is off by a few degrees. It is the one at which the gray values along
// the bars add up to the clearest light and dark: short bars need it exact, or each runs into its neighbour.
double SharpenAngle(const OrientedBox& box, const GrayImage& image);

}  // namespace tavix
