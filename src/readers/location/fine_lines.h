#pragma once

#include "imaging/gray_image.h"
#include "readers/location/placement.h"
#include "readers/location/symbol_lines.h"

namespace tavix {

// Finds and reads groups of bars in a part of the picture at twice its size. Bars of little more than a pixel are lost
// to the nearest pixel when they stand at an angle, and grow together with each other or with a frame.
void AddFineLines(const GrayImage& part, const Placement& placement, bool squares_pixels, SymbolLines& symbols,
                  SymbolLines::Lines& lines);

}  // namespace tavix
