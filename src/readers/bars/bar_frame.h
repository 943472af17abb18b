#pragma once

#include <span>

#include "base/point.h"
#include "imaging/gray_image.h"

namespace tavix {

// How bars lie between the four corners of a linear symbol.
struct BarFrame {
  PointF First;          // the middle of the side at one end of the symbol
  PointF Last;           // and at the other: the way from here to there crosses all bars
  double BarLength = 0;  // pixels
  int Threshold = 0;     // darker pixels belong to bars
};

// The corners don't tell along which sides the bars run, but the picture does.
BarFrame FindBarFrame(std::span<const Point, 4> corners, const GrayImage& picture);

}  // namespace tavix
