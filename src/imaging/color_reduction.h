#pragma once

#include "canvas/bitmap.h"

namespace tavix {

// Makes a picture black and white by its colors: brings it down to `palette_size` of them and paints the darker ones
// black, all others white. So bars of one color on ground of another part clearly, whatever is printed behind them.
//
// False, and the picture as it was, when there is nothing to part: with fewer than two colors, or in a picture of more
// than two megapixels.
bool ReduceToBlackAndWhite(canvas::Bitmap& picture, int palette_size = 5);

}  // namespace tavix
