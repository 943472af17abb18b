#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/bars/bar_strips.h"
#include "readers/location/placement.h"
#include "readers/location/symbol_lines.h"

namespace tavix {

// The way straight across bars at an angle, if they lie about level or upright.
std::optional<ScanDirection> GetStripDirection(double angle);

// Reads a part of the picture in thin strips across such bars. Blurred and damaged ones are found so that make no clear
// group.
void AddStripLines(const GrayImage& part, const Placement& placement, ScanDirection direction, SymbolLines& symbols,
                   SymbolLines::Lines& lines);

}  // namespace tavix
