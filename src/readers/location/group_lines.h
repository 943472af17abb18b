#pragma once

#include "imaging/gray_image.h"
#include "readers/location/placement.h"
#include "readers/location/symbol_lines.h"

namespace tavix {

// Finds groups of parallel bars in a part of the picture, at any angle, and reads each by its edges; where those are
// too faint, in black and white. `angle` is that of most bars.
void AddGroupLines(GrayImage part, const Placement& placement, double angle, SymbolLines& symbols,
                   SymbolLines::Lines& lines);

}  // namespace tavix
