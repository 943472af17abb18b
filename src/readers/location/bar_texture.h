#pragma once

#include "imaging/gray_image.h"

namespace tavix {

// Whether a black-and-white crop whose columns run across the bars looks like bars: their edges run down the columns,
// while those of letters and noise run in all directions.
bool HasBarTexture(const GrayImage& crop);

}  // namespace tavix
