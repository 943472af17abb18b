#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "canvas/bitmap.h"

namespace tavix {

// Pictures that lie inside metafiles. One that cannot be decoded never costs the whole: a mark for a missing picture,
// 32 pixels wide and high, takes its place.
struct EmbeddedImage {
  using Image = std::shared_ptr<const canvas::Bitmap>;

  static Image GetPlaceholder();

  // A file of any format that images have.
  static Image Decode(std::span<const uint8_t> file, int64_t max_pixels = canvas::kMaxPixels);

  enum class Alpha { Stated, Premultiplied };
  // A device-independent bitmap whose header and palette lie apart from its pixels. Its header alone says whether it
  // has alpha, or else its pixels have 32 bits with colors that are multiplied by their alpha already. Rows that are
  // missing stay transparent; with more than half of them missing the bitmap counts as damaged.
  static Image DecodeDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels, Alpha alpha = Alpha::Stated,
                         int64_t max_pixels = canvas::kMaxPixels);

  // Pixels as EMF+ records hold them, from the top row on. `format` is the record's own code for what a pixel consists
  // of. Colors of the palette are 0xAARRGGBB.
  static Image FromPixels(int32_t width, int32_t height, int32_t stride, uint32_t format,
                          std::span<const uint8_t> pixels, std::span<const uint32_t> palette);
};

}  // namespace tavix
