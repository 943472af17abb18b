#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "graphics/drawing_color.h"
#include "graphics/formats/bitmap_info_header.h"
#include "graphics/formats/embedded_image.h"
#include "metafile/common/playback_context.h"

namespace tavix {

// A device-independent bitmap as records hold it: its header with the color table, and its rows, which may lie apart.
class RecordBitmap {
 public:
  // `info` starts with the header. The rows must outlive the object.
  RecordBitmap(std::span<const uint8_t> info, std::span<const uint8_t> rows);
  // One whose rows follow the color table.
  explicit RecordBitmap(std::span<const uint8_t> bitmap);

  const BitmapInfoHeader& Header() const { return header_; }
  // Where a part lies in the picture when its Y counts from the row that is stored first, which mostly is the lowest.
  RectangleF FindStoredPart(const RectangleF& part) const;
  // True when it has one bit a pixel and the usual two colors.
  bool IsMono() const { return header_.BitCount == 1 && header_.PaletteEntries() == 2; }
  // Of a mono bitmap: whether the pixels with bit 0 are darker than those with bit 1.
  bool IsFirstColorDarker() const;
  // The colors of a mono bitmap, whatever its own table says.
  void SetColors(DrawingColor first, DrawingColor second);

  // What can't be decoded, or is larger than the playback allows, becomes the mark of a missing image.
  std::shared_ptr<const canvas::Bitmap> Decode(PlaybackContext& context,
                                               EmbeddedImage::Alpha alpha = EmbeddedImage::Alpha::Stated) const;

 private:
  BitmapInfoHeader header_;
  std::vector<uint8_t> info_;
  std::span<const uint8_t> rows_;
};

}  // namespace tavix
