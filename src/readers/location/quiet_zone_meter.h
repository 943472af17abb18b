#pragma once

#include "imaging/gray_image.h"
#include "readers/location/oriented_box.h"

namespace tavix {

// Light pixels before and behind the bars of a barcode.
struct QuietZones {
  int Leading;
  int Trailing;
};

// How far the space beside a barcode is clean in a black-and-white image: at least 3 pixels, at most 200, and no more
// than twice the length of the bars.
QuietZones MeasureQuietZones(const OrientedBox& box, const GrayImage& binary);

}  // namespace tavix
