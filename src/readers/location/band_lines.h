#pragma once

#include "base/rectangle.h"
#include "imaging/gray_image.h"
#include "readers/location/placement.h"
#include "readers/location/symbol_lines.h"

namespace tavix {

// Whether bars may lie in a region of the picture, at about this angle: three of them show in one of some bands across
// it. Small symbols in a large region may lie between the bands.
bool MayHoldBars(const Rectangle& region, const GrayImage& picture, double angle);

// Lays bands across a region of a part of the picture, with bars at an angle, where nothing has been read yet. Bars
// that run into dark surroundings are found so: they make no group. Returns whether there are bars that are too fine to
// be read so.
bool AddBandLines(const Rectangle& region, const GrayImage& part, const Placement& placement, double angle,
                  SymbolLines& symbols, SymbolLines::Lines& lines);

}  // namespace tavix
