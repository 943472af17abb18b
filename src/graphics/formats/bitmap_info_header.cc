#include "graphics/formats/bitmap_info_header.h"

#include "graphics/formats/byte_view.h"

namespace tavix {

BitmapInfoHeader BitmapInfoHeader::Read(std::span<const uint8_t> bytes) {
  ByteView view(bytes);
  BitmapInfoHeader header;
  header.HeaderSize = view.Little32(0);
  if (header.HeaderSize == kCoreSize) {
    header.Width = view.Little16(4);
    header.Height = view.Little16(6);
    header.Planes = view.Little16(8);
    header.BitCount = view.Little16(10);
    return header;
  }
  header.Width = static_cast<int32_t>(view.Little32(4));
  header.Height = static_cast<int32_t>(view.Little32(8));
  header.Planes = view.Little16(12);
  header.BitCount = view.Little16(14);
  if (header.HeaderSize < kInfoSize) return header;

  header.Compression = view.Little32(16);
  header.HorizontalPixelsPerMeter = static_cast<int32_t>(view.Little32(24));
  header.VerticalPixelsPerMeter = static_cast<int32_t>(view.Little32(28));
  header.ColorsUsed = view.Little32(32);
  if (header.HasMasks()) {
    header.RedMask = view.Little32(40);
    header.GreenMask = view.Little32(44);
    header.BlueMask = view.Little32(48);
    if (header.HeaderSize > kInfoSizeWithMasks) header.AlphaMask = view.Little32(52);
  }
  return header;
}

}  // namespace tavix
