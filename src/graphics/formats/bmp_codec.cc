#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <string>
#include <vector>

#include "graphics/formats/bitmap_info_header.h"
#include "graphics/formats/byte_view.h"
#include "graphics/formats/codecs.h"
#include "graphics/formats/pixel_rows.h"

namespace tavix {
namespace {

using enum BitmapInfoHeader::CompressionKind;

Palette ReadPalette(const BitmapInfoHeader& header, const ByteView& bitmap) {
  Palette palette{};
  uint64_t entry = header.PaletteOffset();
  for (uint32_t i = 0; i < std::min(header.PaletteEntries(), 256u); ++i, entry += header.PaletteEntrySize()) {
    palette[i] = Pixel(bitmap.U8(entry + 2), bitmap.U8(entry + 1), bitmap.U8(entry));
  }
  return palette;
}

// One channel of a 16- or 32-bit pixel: the highest eight bits under a mask, spread over 0 to 255.
class MaskedChannel {
 public:
  // Without a mask the channel is always `absent`.
  MaskedChannel(uint32_t mask, uint8_t absent) : mask_(mask) {
    int lowest = mask == 0 ? 0 : std::countr_zero(mask);
    int bits = std::min(static_cast<int>(std::bit_width(mask >> lowest)), 8);
    shift_ = static_cast<int>(std::bit_width(mask)) - bits;
    uint32_t max = (1u << bits) - 1;
    values_[0] = mask == 0 ? absent : 0;
    for (uint32_t i = 1; i <= max; ++i) values_[i] = static_cast<uint8_t>((i * 255 + max / 2) / max);
  }

  uint8_t operator()(uint32_t pixel) const { return values_[(pixel & mask_) >> shift_]; }

 private:
  uint32_t mask_;
  int shift_;
  std::array<uint8_t, 256> values_{};
};

// Turns stored rows of one bitmap into pixels.
class RowConverter {
 public:
  RowConverter(const BitmapInfoHeader& header, const Palette& palette)
      : width_(header.Width),
        bit_count_(header.BitCount),
        palette_(palette),
        red_(header.RedMask, 0),
        green_(header.GreenMask, 0),
        blue_(header.BlueMask, 0),
        alpha_(header.AlphaMask, 255),
        has_alpha_(header.AlphaMask != 0),
        indexes_(bit_count_ < 8 ? width_ : 0) {}

  void Convert(const uint8_t* stored, uint32_t* pixels) {
    switch (bit_count_) {
      case 1:
      case 4:
        UnpackSamples(stored, bit_count_, width_, indexes_.data());
        ExpandIndexes(indexes_.data(), width_, palette_, pixels);
        break;
      case 8:
        ExpandIndexes(stored, width_, palette_, pixels);
        break;
      case 16:
        ReadMasked<uint16_t>(stored, pixels);
        break;
      case 24:
        for (int x = 0; x < width_; ++x, stored += 3) pixels[x] = Pixel(stored[2], stored[1], stored[0]);
        break;
      case 32:
        ReadMasked<uint32_t>(stored, pixels);
        break;
    }
  }

 private:
  template <typename Stored>
  void ReadMasked(const uint8_t* stored, uint32_t* pixels) {
    for (int x = 0; x < width_; ++x, stored += sizeof(Stored)) {
      Stored pixel;
      std::memcpy(&pixel, stored, sizeof pixel);
      pixels[x] = Pixel(red_(pixel), green_(pixel), blue_(pixel), alpha_(pixel));
    }
    if (has_alpha_) PremultiplyRow(reinterpret_cast<uint8_t*>(pixels), width_);
  }

  int width_;
  int bit_count_;
  const Palette& palette_;
  MaskedChannel red_, green_, blue_, alpha_;
  bool has_alpha_;
  std::vector<uint8_t> indexes_;
};

// The header with the masks that a file may leave out, once it is sure that it can be decoded.
BitmapInfoHeader ReadHeader(std::span<const uint8_t> bitmap, const DecoderOutput& output) {
  BitmapInfoHeader header = BitmapInfoHeader::Read(bitmap);
  uint16_t bits = header.BitCount;
  if (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32) {
    output.Fail("it has " + std::to_string(bits) + " bits a pixel");
  }
  bool is_run_length =
      (header.Compression == kRunLength8 && bits == 8) || (header.Compression == kRunLength4 && bits == 4);
  if (header.Compression != kUncompressed && !is_run_length && !header.HasMasks()) {
    output.Fail("it has compression " + std::to_string(header.Compression) + " with " + std::to_string(bits) +
                " bits a pixel");
  }
  if (header.Compression == kUncompressed && bits == 16) {
    header.RedMask = 0x7C00;
    header.GreenMask = 0x03E0;
    header.BlueMask = 0x001F;
  } else if (header.Compression == kUncompressed && bits == 32) {
    header.RedMask = 0xFF0000;
    header.GreenMask = 0x00FF00;
    header.BlueMask = 0x0000FF;
  }
  return header;
}

int RowCount(const BitmapInfoHeader& header) { return std::abs(header.Height); }

// Which row of the picture the `row`th one in the file is.
int PictureRow(const BitmapInfoHeader& header, int row) { return header.Height < 0 ? row : header.Height - 1 - row; }

// `mask` has one bit a pixel, set where the picture is transparent; it may be empty.
void DecodeRows(const BitmapInfoHeader& header, const Palette& palette, std::span<const uint8_t> stored,
                std::span<const uint8_t> mask, DecoderOutput& output) {
  uint64_t row_bytes = header.StoredRowBytes();
  uint64_t used_bytes = (uint64_t{1} * header.Width * header.BitCount + 7) / 8;
  uint64_t mask_row_bytes = BitmapInfoHeader::StoredRowBytes(header.Width, 1);
  RowConverter converter(header, palette);
  std::vector<uint32_t> pixels(header.Width);
  for (int row = 0; row < RowCount(header) && row * row_bytes + used_bytes <= stored.size(); ++row) {
    converter.Convert(stored.data() + row * row_bytes, pixels.data());
    if ((row + 1) * mask_row_bytes <= mask.size()) {
      const uint8_t* bits = mask.data() + row * mask_row_bytes;
      for (int x = 0; x < header.Width; ++x) {
        if (bits[x / 8] << (x % 8) & 0x80) pixels[x] = 0;
      }
    }
    output.Row(PictureRow(header, row), reinterpret_cast<const uint8_t*>(pixels.data()));
  }
}

// Runs of one colour and stretches of single ones, with marks that end a row or jump ahead. Pixels that are jumped over
// stay transparent.
void DecodeRunLengths(const BitmapInfoHeader& header, const Palette& palette, const ByteView& data,
                      DecoderOutput& output) {
  enum Mark { kEndOfRow = 0, kEndOfPicture = 1, kJump = 2 };  // higher values count single colours
  bool has_nibbles = header.BitCount == 4;
  std::vector<uint32_t> pixels(header.Width);
  int x = 0;
  int row = 0;
  auto put = [&](uint8_t stored, int i) {
    int index = !has_nibbles ? stored : i % 2 == 0 ? stored >> 4 : stored & 15;
    if (x < header.Width) pixels[x++] = palette[index];
  };
  auto finish_row = [&](int rows_ahead) {
    output.Row(PictureRow(header, row), reinterpret_cast<const uint8_t*>(pixels.data()));
    std::ranges::fill(pixels, 0);
    row += rows_ahead;
  };

  for (uint64_t at = 0; row < RowCount(header) && at + 1 < data.Size();) {
    int count = data.U8(at);
    uint8_t value = data.U8(at + 1);
    at += 2;
    if (count > 0) {
      for (int i = 0; i < count; ++i) put(value, i);
    } else if (value == kEndOfRow) {
      finish_row(1);
      x = 0;
    } else if (value == kEndOfPicture) {
      break;
    } else if (value == kJump) {
      x = std::min(x + data.U8(at), header.Width);
      if (int rows_ahead = data.U8(at + 1)) finish_row(rows_ahead);
      at += 2;
    } else {
      for (int i = 0; i < value; ++i) put(data.U8(at + (has_nibbles ? i / 2 : i)), i);
      int bytes = has_nibbles ? (value + 1) / 2 : value;
      at += bytes + bytes % 2;
    }
  }
  if (x > 0 && row < RowCount(header)) finish_row(1);
}

}  // namespace

void DecodeBmp(std::span<const uint8_t> file, DecoderOutput& output) {
  constexpr uint32_t kFileHeaderSize = BitmapInfoHeader::kFileHeaderSize;
  ByteView view(file);
  bool has_file_header = view.Big16(0) == 0x424D;  // "BM"
  ByteView bitmap(view.From(has_file_header ? kFileHeaderSize : 0));
  BitmapInfoHeader header = ReadHeader(bitmap.From(0), output);
  output.Begin(header.Width, std::abs(int64_t{header.Height}));

  uint64_t pixels = header.PaletteEnd();
  uint32_t stated = has_file_header ? view.Little32(10) : 0;
  if (stated >= kFileHeaderSize + header.HeaderSize) pixels = stated - kFileHeaderSize;
  Palette palette = ReadPalette(header, bitmap);
  if (header.Compression == kRunLength4 || header.Compression == kRunLength8) {
    DecodeRunLengths(header, palette, ByteView(bitmap.From(pixels)), output);
  } else {
    DecodeRows(header, palette, bitmap.From(pixels), {}, output);
  }
}

void DecodeIconBitmap(std::span<const uint8_t> bitmap, DecoderOutput& output) {
  BitmapInfoHeader header = ReadHeader(bitmap, output);
  header.Height /= 2;
  output.Begin(header.Width, std::abs(int64_t{header.Height}));
  if (header.Compression != kUncompressed) output.Fail("its bitmap is compressed");

  ByteView view(bitmap);
  std::span<const uint8_t> stored = view.From(header.PaletteEnd());
  uint64_t color_bytes = header.StoredRowBytes() * RowCount(header);
  std::span<const uint8_t> mask = stored.subspan(std::min<uint64_t>(color_bytes, stored.size()));
  // Pixels of 32 bits bring their own alpha. Old icons leave it 0 everywhere and mean the mask.
  if (header.BitCount == 32) {
    for (size_t i = 3; i < stored.size() - mask.size(); i += 4) {
      if (stored[i] == 0) continue;
      header.AlphaMask = 0xFF000000;
      mask = {};
      break;
    }
  }
  DecodeRows(header, ReadPalette(header, view), stored, mask, output);
}

}  // namespace tavix
