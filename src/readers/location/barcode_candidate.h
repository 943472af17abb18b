#pragma once

#include "readers/location/bar_group.h"
#include "readers/location/oriented_box.h"
#include "readers/location/straight_bars.h"

namespace tavix {

// Where a barcode seems to lie.
struct BarcodeCandidate {
  OrientedBox Box;  // closely around the bars, with a pixel of space before the first and behind the last one
  BarSlant Slant;   // of the bars in the box
  int BarCount = 1;
};

// The candidate of a group in an image of width x height pixels.
BarcodeCandidate MakeCandidate(const BarGroup& group, int width, int height);

}  // namespace tavix
