#pragma once

#include "imaging/gray_image.h"

namespace tavix::RasterConvert {

// To the nearest gray value, halves upward; beyond 0 to 255 the nearer end.
GrayImage FloatToGray(const FloatImage& image);

}  // namespace tavix::RasterConvert
