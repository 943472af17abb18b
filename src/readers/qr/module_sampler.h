#pragma once

#include <cstdint>

#include "imaging/gray_image.h"
#include "imaging/rasters.h"
#include "readers/qr/module_grid.h"

namespace tavix {

// The modules of a symbol, 1 for dark.
using ModuleMatrix = Raster<uint8_t>;

// The gray value of each module.
FloatImage SampleModules(const GrayImage& image, const ModuleGrid& grid, int side);

// Undoes blur: in a blurred picture each module takes `share` of its gray from each of its neighbours in the row, and
// again in the column.
FloatImage RemoveBlur(const FloatImage& grays, float share);

// Weakens the edges of shadows. A shadow leaves a share of the light, so on a logarithmic scale it takes as much from
// ink as from paper, and the paper in it no longer looks like ink beside it.
FloatImage WeakenShadows(const FloatImage& grays);

// Tells dark modules from light ones by the grays around each.
ModuleMatrix SeparateModules(const FloatImage& grays);

}  // namespace tavix
