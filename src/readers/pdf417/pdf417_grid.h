#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/pdf417/codeword_grid.h"
#include "readers/pdf417/guard_track.h"

namespace tavix {

// Reads a symbol from one of its guards to the other end, also when that is cut off or hidden. Nothing when there are
// no row indicators beside the guard.
std::optional<CodewordGrid> ReadPdf417Grid(const GrayImage& image, const GuardTrack& guard);

}  // namespace tavix
