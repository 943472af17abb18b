#include "imaging/raster_convert.h"

#include <algorithm>

namespace tavix::RasterConvert {

GrayImage FloatToGray(const FloatImage& image) {
  GrayImage gray(image.Width, image.Height, kUnfilled);
  std::transform(image.Pixels.begin(), image.Pixels.end(), gray.Pixels.begin(),
                 [](float value) { return static_cast<uint8_t>(std::min(std::max(0.0f, value + 0.5f), 255.0f)); });
  return gray;
}

}  // namespace tavix::RasterConvert
