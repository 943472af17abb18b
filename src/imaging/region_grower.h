#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/point.h"
#include "imaging/rasters.h"

namespace tavix {

namespace RegionGrower {

enum class Neighbours { Four, Eight };

// Spreads from the seeds over all pixels of value 0 that touch what has been reached, and sets them to 1. The caller
// has marked the seeds already. Returns how many pixels were reached, with the seeds.
//
// The pixels go to `region`, when given, in waves from the seeds outwards, but no new wave once it holds more than
// `limit`: a background as large as the image costs a pass over its pixels, but no list.
int Grow(Raster<uint8_t>& mask, std::span<const Point> seeds, Neighbours neighbours, std::vector<Point>* region,
         size_t limit);

}  // namespace RegionGrower
}  // namespace tavix
