#pragma once

#include <array>

#include "imaging/gray_image.h"
#include "imaging/orientation_maps.h"

namespace tavix {

// The directions of OrientationMaps as seen over a neighbourhood of cells, for growing regions of parallel bars.
struct OrientationField {
  std::array<FloatImage, 4> Directions;  // what each direction has more than the weakest one
  FloatImage Score;                      // how much one direction stands out
  FloatImage Isotropic;                  // what all directions share
  GrayImage Candidates;                  // 0: the cell may belong to a region
};

namespace EdgeMapBuilder {

// Beyond the image all is white, so that an image which is dark at its edge varies there.
OrientationMaps Build(const GrayImage& image);
// Throws IndexOutOfRangeException for maps without cells.
OrientationField BuildOrientationField(OrientationMaps maps);

}  // namespace EdgeMapBuilder
}  // namespace tavix
