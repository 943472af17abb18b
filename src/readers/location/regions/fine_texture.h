#pragma once

#include <vector>

#include "base/rectangle.h"
#include "imaging/gray_image.h"

namespace tavix {

// The parts of an image where neighbouring pixels differ so much, all over, that half of them do not tell what is
// there: fine bars, print, leaves. When these make up most of the image, only where lines run side by side.
std::vector<Rectangle> FindFineTexture(const GrayImage& image);

}  // namespace tavix
