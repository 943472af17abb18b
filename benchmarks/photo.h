#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "base/exception.h"
#include "canvas/bitmap.h"
#include "graphics/formats/image_decoder.h"

namespace tavix {

// A camera photo of 12 megapixels: one of Debian's mate-backgrounds package, enlarged.
inline canvas::Bitmap LoadPhoto(int width = 4000, int height = 3000) {
  const std::filesystem::path path = "/usr/share/backgrounds/mate/nature/Wood.jpg";
  std::ifstream file(path, std::ios::binary);
  if (!file) throw IOException("The photo " + path.string() + " is missing: tools/setup --all installs it.");
  std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()};
  canvas::Bitmap source;
  ImageDecoder::Decode(bytes, source);

  // Bilinear, in steps of 1/256 pixel.
  canvas::Bitmap photo(width, height);
  for (int y = 0; y < height; ++y) {
    int64_t source_y = int64_t{256} * (source.Height() - 1) * y / height;
    int below = static_cast<int>(source_y % 256);
    const uint8_t* row = source.Row(static_cast<int>(source_y / 256));
    for (int x = 0; x < width; ++x) {
      int64_t source_x = int64_t{256} * (source.Width() - 1) * x / width;
      int right = static_cast<int>(source_x % 256);
      const uint8_t* pixel = row + source_x / 256 * 4;
      const uint8_t* next = pixel + source.RowBytes();
      for (int i = 0; i < 4; ++i) {
        int upper = pixel[i] * (256 - right) + pixel[i + 4] * right;
        int lower = next[i] * (256 - right) + next[i + 4] * right;
        photo.Row(y)[4 * x + i] = static_cast<uint8_t>((upper * (256 - below) + lower * below) >> 16);
      }
    }
  }
  return photo;
}

}  // namespace tavix
