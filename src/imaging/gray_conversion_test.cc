#include "imaging/gray_conversion.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

namespace tavix {
namespace {

TEST(GrayConversion, MixesTheMeanOfTheChannelsWithWhite) {
  canvas::Bitmap bitmap(1, 1);
  struct Case {
    uint32_t argb;
    int gray;
  };
  for (const Case& c : {Case{0xFF1E3C5A, 60}, Case{0xFF000000, 0}, Case{0xFFFFFFFF, 255}, Case{0xFF010000, 0},
                        Case{0x80000000, 127}, Case{0x00123456, 255}}) {
    bitmap.SetColor(0, 0, c.argb);
    EXPECT_EQ(ToGrayImage(bitmap).Pixels[0], c.gray) << std::hex << c.argb;
  }
}

TEST(GrayConversion, ConvertsRowsInAnyOrder) {
  std::mt19937 random(3);
  canvas::Bitmap bitmap(37, 9);
  for (int y = 0; y < bitmap.Height(); ++y) {
    // Opaque rows take another way than those with a transparent pixel.
    uint32_t opaque = y % 2 ? 0xFF000000 : 0;
    for (int x = 0; x < bitmap.Width(); ++x) bitmap.SetColor(x, y, static_cast<uint32_t>(random()) | opaque);
  }

  std::vector<uint8_t> gray_row(37, 80);
  GrayConversion conversion(37, 9);
  for (int y = 8; y > 1; --y) conversion.SetColorRow(y, bitmap.Row(y));
  conversion.SetGrayRow(1, gray_row.data());
  GrayImage image = conversion.Finish();

  for (int x = 0; x < 37; ++x) {
    EXPECT_EQ(image.Row(0)[x], 255);  // never set
    EXPECT_EQ(image.Row(1)[x], 80);
    for (int y = 2; y < 9; ++y) ASSERT_EQ(image.Row(y)[x], canvas::GrayOfPixel(bitmap.Row(y) + 4 * x));
  }
}

}  // namespace
}  // namespace tavix
