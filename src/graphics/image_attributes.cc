#include "graphics/image_attributes.h"

#include <algorithm>

#include "base/saturate.h"

namespace tavix {

namespace {

// Calls `change` with the color of every pixel and stores what it returns.
template <class Change>
void ChangePixels(canvas::Bitmap& image, Change change) {
  for (int y = 0; y < image.Height(); ++y) {
    uint8_t* row = image.Row(y);
    for (uint8_t* pixel = row; pixel < row + image.RowBytes(); pixel += 4) {
      canvas::StorePremultiplied(change(DrawingColor{canvas::LoadStraight(pixel)}).Argb, pixel);
    }
  }
}

}  // namespace

void ImageAttributes::RemapColors(canvas::Bitmap& image, std::span<const ColorChange> changes) {
  ChangePixels(image, [changes](DrawingColor color) {
    const auto change = std::ranges::find(changes, color, &ColorChange::Old);
    return change == changes.end() ? color : change->New;
  });
}

void ImageAttributes::ApplyColorMatrix(canvas::Bitmap& image, const ColorMatrix& matrix) {
  ChangePixels(image, [&](DrawingColor color) {
    const float channels[] = {color.R() / 255.0f, color.G() / 255.0f, color.B() / 255.0f, color.A() / 255.0f, 1};
    uint32_t changed[4];
    for (int to = 0; to < 4; ++to) {
      float sum = 0;
      for (int from = 0; from < 5; ++from) sum += channels[from] * matrix[from][to];
      changed[to] = SaturateRound<uint32_t>(std::clamp(sum, 0.0f, 1.0f) * 255);
    }
    return DrawingColor{changed[3] << 24 | changed[0] << 16 | changed[1] << 8 | changed[2]};
  });
}

ImageAttributes::ColorMatrix ImageAttributes::MultiplyColorMatrices(const ColorMatrix& first,
                                                                    const ColorMatrix& second) {
  ColorMatrix product{};
  for (size_t from = 0; from < 5; ++from) {
    for (size_t to = 0; to < 5; ++to) {
      for (size_t i = 0; i < 5; ++i) product[from][to] += first[from][i] * second[i][to];
    }
  }
  return product;
}

void ImageAttributes::ApplyThreshold(canvas::Bitmap& image, float threshold) {
  if (!(threshold >= 0 && threshold <= 1)) return;
  ChangePixels(image, [threshold](DrawingColor color) {
    const bool is_white = threshold * 255 <= std::max({color.R(), color.G(), color.B()});
    return DrawingColor{(color.Argb & 0xFF000000) | (is_white ? 0xFFFFFF : 0)};
  });
}

void ImageAttributes::ApplyOpacity(canvas::Bitmap& image, float opacity) {
  if (!(opacity >= 0 && opacity < 1)) return;
  const auto alpha = static_cast<uint32_t>(opacity * 255);
  uint8_t* bytes = image.Pixels();
  std::transform(bytes, bytes + image.ByteCount(), bytes,
                 [alpha](uint8_t byte) { return static_cast<uint8_t>(byte * alpha / 255); });
}

}  // namespace tavix
