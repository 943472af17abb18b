#pragma once

#include "canvas/bitmap.h"

namespace tavix {

// Paints a colour picture black and white: brings it down to at most `color_count` representative colours, and makes
// the dark ones of them black and the others white. Returns the bitmap as it came when it has more than 2,000,000
// pixels or no two colours of which one is dark.
canvas::Bitmap ReduceToBlackAndWhite(canvas::Bitmap bitmap, int color_count);

}  // namespace tavix
