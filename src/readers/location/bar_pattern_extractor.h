#pragma once

#include <vector>

#include "imaging/gray_image.h"
#include "readers/location/bar_pattern.h"
#include "readers/location/oriented_box.h"

namespace tavix {

// The patterns of bars that a black-and-white crop shows from left to right: first over its whole height, then in
// bands, which survive damage and bent bars, last around the darkest columns, which brings out thin bars. The bars run
// down the columns. Empty when there are too few bars for any symbol.
std::vector<BarPattern> ExtractPatterns(const GrayImage& crop);

// The patterns in which the gray values of a box change along the way across its bars: over the whole height and in
// bands. Edges are placed between pixels, and widths counted in parts of one: in a small symbol half a pixel decides what
// a bar means.
inline constexpr int kSubpixels = 16;
std::vector<BarPattern> ExtractEdgePatterns(const OrientedBox& box, const GrayImage& image);

}  // namespace tavix
