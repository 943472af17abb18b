#pragma once

#include <cstdint>
#include <span>

#include "base/binary_writer.h"

namespace tavix {

// The header before the pixels of a device-independent bitmap: in BMP and ICO files, clipboards and metafiles. Its
// first field, its own size, tells which fields there are; the others stay 0.
struct BitmapInfoHeader {
  static constexpr uint32_t kCoreSize = 12;  // 16-bit sides, palette entries of 3 bytes
  static constexpr uint32_t kInfoSize = 40;
  static constexpr uint32_t kInfoSizeWithMasks = 52;
  static constexpr uint32_t kInfoSizeWithColorSpace = 108;
  static constexpr uint32_t kFileHeaderSize = 14;  // of the header that a BMP file has before this one

  enum CompressionKind : uint32_t {
    kUncompressed = 0,
    kRunLength8 = 1,
    kRunLength4 = 2,
    kBitFields = 3,  // none, but the pixels have colour masks
  };

  uint32_t HeaderSize = 0;
  int32_t Width = 0;
  int32_t Height = 0;  // negative: the first row is the top one
  uint16_t Planes = 0;
  uint16_t BitCount = 0;
  uint32_t Compression = 0;
  int32_t HorizontalPixelsPerMeter = 0;
  int32_t VerticalPixelsPerMeter = 0;
  uint32_t ColorsUsed = 0;
  // Which bits of a 16- or 32-bit pixel hold a channel; all 0 without masks.
  uint32_t RedMask = 0;
  uint32_t GreenMask = 0;
  uint32_t BlueMask = 0;
  uint32_t AlphaMask = 0;

  // `bytes` start with the header.
  static BitmapInfoHeader Read(std::span<const uint8_t> bytes);

  // Writes all of a BMP file that comes before its palette, with four bytes a color, and `pixel_bytes` of pixels. Any
  // HeaderSize will do: the header gets 40 bytes, or 108 if there is an alpha mask, which shorter ones cannot state.
  void WriteFileHeaders(BinaryWriter& writer, uint32_t pixel_bytes) const;

  bool HasMasks() const { return Compression == kBitFields && (BitCount == 16 || BitCount == 32); }

  // The palette lies behind the header, or behind the three masks that follow a header too short to hold them.
  uint64_t PaletteOffset() const {
    return uint64_t{HeaderSize} + (HasMasks() && HeaderSize < kInfoSizeWithMasks ? 12 : 0);
  }
  uint32_t PaletteEntrySize() const { return HeaderSize == kCoreSize ? 3 : 4; }
  uint32_t PaletteEntries() const { return BitCount > 8 ? 0 : ColorsUsed != 0 ? ColorsUsed : 1u << BitCount; }
  // Where the pixels lie when nothing else tells.
  uint64_t PaletteEnd() const { return PaletteOffset() + uint64_t{PaletteEntries()} * PaletteEntrySize(); }

  // Stored rows are filled up to whole 32-bit words.
  static uint64_t StoredRowBytes(int32_t width, int bit_count) {
    return (uint64_t{1} * width * bit_count + 31) / 32 * 4;
  }
  uint64_t StoredRowBytes() const { return StoredRowBytes(Width, BitCount); }
};

}  // namespace tavix
