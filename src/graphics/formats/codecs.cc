#include "graphics/formats/codecs.h"

#include <string>

#include "base/exception.h"

namespace tavix {

void DecoderOutput::Begin(int64_t width, int64_t height, RowFormat format) {
  // Sides come from 32-bit fields: the product fits 64 bits.
  std::string size = std::to_string(width) + " x " + std::to_string(height) + " pixels";
  if (width <= 0 || height <= 0) Fail("its size is " + size);
  if (width * height > max_pixels_) Fail(size + " are more than the " + std::to_string(max_pixels_) + " allowed");
  receiver_.Begin(static_cast<int>(width), static_cast<int>(height), format);
}

void DecoderOutput::Fail(std::string_view fault) const {
  throw ArgumentException("The " + std::string(ImageFormatSniffer::GetFormatName(format_)) +
                          " image cannot be read: " + std::string(fault) + ".");
}

}  // namespace tavix
