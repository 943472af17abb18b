#include "graphics/formats/bitmap_info_header.h"

#include <array>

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

void BitmapInfoHeader::WriteFileHeaders(BinaryWriter& writer, uint32_t pixel_bytes) const {
  BitmapInfoHeader written = *this;
  written.HeaderSize = HasMasks() && AlphaMask != 0 ? kInfoSizeWithColorSpace : kInfoSize;
  const auto pixels_start = static_cast<uint32_t>(kFileHeaderSize + written.PaletteEnd());
  writer.WriteBytes(std::array<uint8_t, 2>{'B', 'M'});
  writer.Write<uint32_t>(pixels_start + pixel_bytes);
  writer.Write<uint32_t>(0);  // reserved
  writer.Write<uint32_t>(pixels_start);

  writer.Write<uint32_t>(written.HeaderSize);
  writer.Write<int32_t>(Width);
  writer.Write<int32_t>(Height);
  writer.Write<uint16_t>(Planes);
  writer.Write<uint16_t>(BitCount);
  writer.Write<uint32_t>(Compression);
  writer.Write<uint32_t>(pixel_bytes);
  writer.Write<int32_t>(HorizontalPixelsPerMeter);
  writer.Write<int32_t>(VerticalPixelsPerMeter);
  writer.Write<uint32_t>(ColorsUsed);
  writer.Write<uint32_t>(0);  // all colors are important
  if (!HasMasks()) return;
  // In the header or behind it, they lie at the same place.
  for (uint32_t mask : {RedMask, GreenMask, BlueMask}) writer.Write<uint32_t>(mask);
  if (written.HeaderSize == kInfoSize) return;
  constexpr uint32_t kDefaultColorSpace = 0x57696E20;
  writer.Write<uint32_t>(AlphaMask);
  writer.Write<uint32_t>(kDefaultColorSpace);
  writer.WriteBytes(std::array<uint8_t, 48>{});  // which needs neither end points nor gammas
}

}  // namespace tavix
