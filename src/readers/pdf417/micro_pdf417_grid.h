#pragma once

#include <functional>

#include "imaging/gray_image.h"
#include "readers/pdf417/codeword_grid.h"
#include "readers/pdf417/guard_track.h"

namespace tavix {

// Reads the symbol whose row addresses at one end `guard` follows. These don't tell for sure which end and which size
// it is: hands out the grids that may be right until `accept` takes one. False when it takes none.
bool ReadMicroPdf417Grid(const GrayImage& image, const GuardTrack& guard,
                         const std::function<bool(const CodewordGrid&)>& accept);

}  // namespace tavix
