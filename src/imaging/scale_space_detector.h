#pragma once

#include "imaging/gray_image.h"

namespace tavix {

// A black-and-white image (0 and 255) of a scan in which light and background vary. Around strong local contrast each
// pixel is compared with its neighbourhood; then dark blobs that only stand out at half and quarter size bring in the
// thresholds found there.
namespace ScaleSpaceDetector {

GrayImage Detect(const GrayImage& image);

}  // namespace ScaleSpaceDetector
}  // namespace tavix
