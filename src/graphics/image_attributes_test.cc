#include "graphics/image_attributes.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

uint32_t Apply(uint32_t argb, auto change) {
  canvas::Bitmap image(1, 1);
  image.SetColor(0, 0, argb);
  change(image);
  return image.GetColor(0, 0);
}

TEST(ImageAttributes, RemapsExactColors) {
  const ImageAttributes::ColorChange changes[] = {{{0xFF000000}, {0xFFFF0000}}, {{0xFFFF0000}, {0xFF0000FF}}};
  auto remap = [&](canvas::Bitmap& image) { ImageAttributes::RemapColors(image, changes); };
  EXPECT_EQ(Apply(0xFF000000, remap), 0xFFFF0000u);  // once only
  EXPECT_EQ(Apply(0xFFFF0000, remap), 0xFF0000FFu);
  EXPECT_EQ(Apply(0xFF000100, remap), 0xFF000100u);
  EXPECT_EQ(Apply(0xFE000000, remap), 0xFE000000u);  // alpha counts
}

TEST(ImageAttributes, MatricesMixChannels) {
  ImageAttributes::ColorMatrix matrix{};
  matrix[0][1] = 1;     // red becomes green
  matrix[2][2] = 0.5f;  // half of the blue stays
  matrix[3][3] = 1;
  matrix[4][0] = 2;  // red is full, and no more than that
  EXPECT_EQ(Apply(0xFF80FF40, [&](canvas::Bitmap& image) { ImageAttributes::ApplyColorMatrix(image, matrix); }),
            0xFFFF8020u);
}

TEST(ImageAttributes, MatricesMultiplyIntoOneStep) {
  const ImageAttributes::ColorMatrix inverts = {{{-1}, {0, -1}, {0, 0, -1}, {0, 0, 0, 1}, {1, 1, 1, 0, 1}}};
  const ImageAttributes::ColorMatrix red_to_blue = {{{0, 0, 0.5f}, {0, 1}, {1}, {0, 0, 0, 1}, {0, 0, 0, 0, 1}}};
  auto apply = [&](const auto& first, const auto& second) {
    const ImageAttributes::ColorMatrix both = ImageAttributes::MultiplyColorMatrices(first, second);
    return Apply(0xFF40FF80, [&](canvas::Bitmap& image) { ImageAttributes::ApplyColorMatrix(image, both); });
  };
  EXPECT_EQ(apply(inverts, red_to_blue), 0xFF7F0060u);  // BF 00 7F, then blue to red and half of the red to blue
  EXPECT_EQ(apply(red_to_blue, inverts), 0xFF7F00DFu);  // 80 FF 20, then inverted
}

TEST(ImageAttributes, ThresholdsKeepAlpha) {
  auto at = [](float threshold) {
    return [=](canvas::Bitmap& image) { ImageAttributes::ApplyThreshold(image, threshold); };
  };
  EXPECT_EQ(Apply(0x80000000, at(0)), 0x80FFFFFFu);
  EXPECT_EQ(Apply(0xFF00FF00, at(1)), 0xFFFFFFFFu);
  EXPECT_EQ(Apply(0xFFFEFEFE, at(1)), 0xFF000000u);
  EXPECT_EQ(Apply(0xFF123456, at(-1)), 0xFF123456u);
}

TEST(ImageAttributes, OpacityScalesAlpha) {
  auto with = [](float opacity) {
    return [=](canvas::Bitmap& image) { ImageAttributes::ApplyOpacity(image, opacity); };
  };
  EXPECT_EQ(Apply(0xFFFFFFFF, with(0.5f)), 0x7FFFFFFFu);
  EXPECT_EQ(Apply(0xFF00FF00, with(0)), 0u);
  for (float none : {1.0f, -1.0f, 3.0f}) EXPECT_EQ(Apply(0x80FFFFFF, with(none)), 0x80FFFFFFu);
}

}  // namespace
}  // namespace tavix
