#include "metafile/common/record_bitmap.h"

#include <algorithm>
#include <cstdlib>

#include "graphics/formats/byte_view.h"

namespace tavix {
RecordBitmap::RecordBitmap(std::span<const uint8_t> info, std::span<const uint8_t> rows)
    : header_(BitmapInfoHeader::Read(info)), rows_(rows) {
  info = info.first(std::min<uint64_t>(header_.PaletteEnd(), info.size()));
  info_.assign(info.begin(), info.end());
}

RecordBitmap::RecordBitmap(std::span<const uint8_t> bitmap)
    : RecordBitmap(bitmap, ByteView(bitmap).From(BitmapInfoHeader::Read(bitmap).PaletteEnd())) {}

bool RecordBitmap::IsFirstColorDarker() const {
  ByteView info(info_);
  auto brightness = [&](size_t entry) { return info.U8(entry) + info.U8(entry + 1) + info.U8(entry + 2); };
  size_t first = header_.PaletteOffset();
  return brightness(first) < brightness(first + header_.PaletteEntrySize());
}

void RecordBitmap::SetColors(DrawingColor first, DrawingColor second) {
  // A table that is too short for both counts as black.
  if (info_.size() < header_.PaletteOffset() + 2 * header_.PaletteEntrySize()) return;
  uint8_t* entry = info_.data() + header_.PaletteOffset();
  for (DrawingColor color : {first, second}) {
    entry[0] = color.B();
    entry[1] = color.G();
    entry[2] = color.R();
    entry += header_.PaletteEntrySize();
  }
}

RectangleF RecordBitmap::FindStoredPart(const RectangleF& part) const {
  if (header_.Height <= 0) return part;
  return {part.X, static_cast<float>(header_.Height) - part.Bottom(), part.Width, part.Height};
}

std::shared_ptr<const canvas::Bitmap> RecordBitmap::Decode(PlaybackContext& context, EmbeddedImage::Alpha alpha) const {
  // Sides of 32 bits each: the product of both and the size of a pixel may not fit 64.
  int64_t pixels = std::max<int64_t>(header_.Width, 0) * std::abs(int64_t{header_.Height});
  if (pixels > canvas::kMaxPixels || !context.TakeMemory(4 * pixels)) return EmbeddedImage::GetPlaceholder();
  return EmbeddedImage::DecodeDib(info_, rows_, alpha);
}

}  // namespace tavix
