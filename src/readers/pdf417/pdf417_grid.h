#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/pdf417/guard_track.h"
#include "readers/pdf417/symbol_grid.h"

namespace tavix {

// Reads a symbol from one of its guards to the other end, also when that is cut off or hidden. Nothing when there are
// no row indicators beside the guard.
std::optional<SymbolGrid> ReadPdf417Grid(const GrayImage& image, const GuardTrack& guard);

}  // namespace tavix
