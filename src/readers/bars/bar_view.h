#pragma once

#include "imaging/gray_image.h"
#include "readers/bars/oriented_box.h"

namespace tavix {

// What shows when the gray values of a box are added up along its bars, whose own angle is off by a few degrees.
struct BarView {
  // At which they add up to the clearest light and dark. Short bars need it exact, or each runs into its neighbour.
  double Angle;
  // How often light and dark change across the box, faintly too.
  int EdgeCount;
  // How often they do so clearly within a few pixels, as across bars of little more than a pixel.
  int FineEdgeCount;
};
BarView LookAlongBars(const OrientedBox& box, const GrayImage& image);

}  // namespace tavix
