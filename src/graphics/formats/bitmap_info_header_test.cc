#include "graphics/formats/bitmap_info_header.h"

#include <gtest/gtest.h>

#include <vector>

#include "base/memory_stream.h"
#include "graphics/formats/image_decoder.h"

namespace tavix {
namespace {

TEST(BitmapInfoHeader, BeginsFilesThatDecode) {
  using Bytes = std::vector<uint8_t>;
  struct Case {
    BitmapInfoHeader Header;
    Bytes Rest;  // colors of the palette, then one row that ends at a whole word
    size_t HeaderBytes;
    uint32_t Left, Right;
  };
  BitmapInfoHeader palette;
  palette.BitCount = 8;
  palette.ColorsUsed = 2;
  BitmapInfoHeader colors;
  colors.BitCount = 24;
  BitmapInfoHeader masks;
  masks.BitCount = 16;
  masks.Compression = BitmapInfoHeader::kBitFields;
  masks.RedMask = 0xF800;
  masks.GreenMask = 0x07E0;
  masks.BlueMask = 0x001F;
  BitmapInfoHeader alpha;
  alpha.BitCount = 32;
  alpha.Compression = BitmapInfoHeader::kBitFields;
  alpha.RedMask = 0xFF;
  alpha.GreenMask = 0xFF00;
  alpha.BlueMask = 0xFF0000;
  alpha.AlphaMask = 0xFF000000;
  for (Case c : {Case{palette, {0, 0, 255, 0, 255, 0, 0, 0, 1, 0, 0, 0}, 54, 0xFF0000FF, 0xFFFF0000},
                 Case{colors, {1, 2, 3, 4, 5, 6, 0, 0}, 54, 0xFF030201, 0xFF060504},
                 Case{masks, {0x00, 0xF8, 0xE0, 0x07}, 66, 0xFFFF0000, 0xFF00FF00},
                 Case{alpha, {255, 0, 0, 255, 0, 0, 255, 128}, 122, 0xFFFF0000, 0x800000FF}}) {
    c.Header.HeaderSize = BitmapInfoHeader::kCoreSize;  // of the file that the header came from
    c.Header.Width = 2;
    c.Header.Height = 1;
    c.Header.Planes = 1;
    c.Header.HorizontalPixelsPerMeter = c.Header.VerticalPixelsPerMeter = 11811;
    MemoryStream file;
    BinaryWriter writer(file);
    c.Header.WriteFileHeaders(writer, static_cast<uint32_t>(c.Header.StoredRowBytes()));
    EXPECT_EQ(file.Length(), c.HeaderBytes);
    writer.WriteBytes(c.Rest);
    EXPECT_EQ(file.Bytes()[2], file.Length());  // the file's size

    canvas::Bitmap bitmap;
    const ImageMetadata metadata = ImageDecoder::Decode(file.Bytes(), bitmap);
    EXPECT_NEAR(metadata.HorizontalResolution, 300, 0.01);
    ASSERT_EQ(bitmap.Width(), 2);
    EXPECT_EQ(bitmap.GetColor(0, 0), c.Left) << c.Header.BitCount;
    EXPECT_EQ(bitmap.GetColor(1, 0), c.Right) << c.Header.BitCount;
  }
}

}  // namespace
}  // namespace tavix
