#pragma once

#include "imaging/gray_image.h"

namespace tavix {

// Whether a picture ends where a symbol does. Then the outer edges of its solid lines are missing.
bool IsCutOutSymbol(const GrayImage& picture);

}  // namespace tavix
