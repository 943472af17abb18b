#pragma once

#include <cstdint>
#include <span>

#include "graphics/formats/image_format_sniffer.h"

namespace tavix {

// What a file says about its picture beside the pixels.
struct ImageMetadata {
  // Dots per inch, always positive.
  float HorizontalResolution = 96;
  float VerticalResolution = 96;
  // How many pixels, in both directions, stand for one of the picture's own. More than 1 only for metafiles.
  int Enlargement = 1;

  // When either value is not positive and finite, both become 96.
  static ImageMetadata FromResolution(double dpi_x, double dpi_y);

  // Walks the headers of a file of the given format, never its pixels. What a damaged header lacks has its default.
  static ImageMetadata Read(std::span<const uint8_t> file, ImageFormat format);
};

}  // namespace tavix
