#pragma once

#include "imaging/gray_image.h"
#include "readers/location/placement.h"
#include "readers/location/symbol_lines.h"

namespace tavix {

// Reads a part of the picture in thin strips straight across the bars, which lie about level or upright. Blurred and
// damaged bars are found so that make no clear group.
void AddStripLines(const GrayImage& part, const Placement& placement, double angle, SymbolLines& symbols,
                   SymbolLines::Lines& lines);

}  // namespace tavix
