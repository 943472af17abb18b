#include "graphics/formats/bitmap_encoding.h"

#include <gtest/gtest.h>

#include <cstring>

#include "graphics/formats/image_decoder.h"

namespace tavix {
namespace {

// Every alpha beside many colours; some rows opaque, some not.
canvas::Bitmap MakePicture() {
  canvas::Bitmap bitmap(256, 40);
  for (int y = 0; y < bitmap.Height(); ++y) {
    for (int x = 0; x < bitmap.Width(); ++x) {
      uint32_t alpha = y % 4 == 0 ? 255 : x;
      bitmap.SetColor(x, y, alpha << 24 | (x * 0x010305 + y * 0x052311) % 0x1000000);
    }
  }
  return bitmap;
}

TEST(BitmapEncoding, PngKeepsEveryPixel) {
  canvas::Bitmap bitmap = MakePicture();
  canvas::Bitmap decoded;
  ImageDecoder::Decode(BitmapEncoding::ToPngBytes(bitmap), decoded);
  ASSERT_EQ(decoded.ByteCount(), bitmap.ByteCount());
  EXPECT_EQ(std::memcmp(decoded.Pixels(), bitmap.Pixels(), bitmap.ByteCount()), 0);
}

TEST(BitmapEncoding, JpegPutsThePictureOnWhite) {
  canvas::Bitmap bitmap(32, 16);
  for (int y = 0; y < 16; ++y) {
    for (int x = 0; x < 16; ++x) bitmap.SetColor(x, y, 0xFF204060);
  }
  canvas::Bitmap decoded;
  ImageDecoder::Decode(BitmapEncoding::ToJpegBytes(bitmap, 100), decoded);
  EXPECT_EQ(decoded.GetColor(24, 8), 0xFFFFFFFF);
  for (int shift : {0, 8, 16}) {
    EXPECT_NEAR(decoded.GetColor(8, 8) >> shift & 255, 0x204060 >> shift & 255, 2);
  }
}

}  // namespace
}  // namespace tavix
