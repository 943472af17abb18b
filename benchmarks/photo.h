#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "base/exception.h"
#include "base/file_stream.h"
#include "base/stream_helpers.h"
#include "canvas/bitmap.h"
#include "graphics/formats/image_decoder.h"
#include "imaging/gray_conversion.h"
#include "imaging/image_resizer.h"

namespace tavix {

// 12 megapixels, to which the photos are enlarged.
inline constexpr int kPhotoWidth = 4000;
inline constexpr int kPhotoHeight = 3000;

// Where Debian's mate-backgrounds package has its photos.
inline std::filesystem::path PhotoFolder() {
  const std::filesystem::path folder = "/usr/share/backgrounds/mate/nature";
  if (!std::filesystem::is_directory(folder)) {
    throw IOException("The photos in " + folder.string() + " are missing: tools/setup --all installs them.");
  }
  return folder;
}

inline canvas::Bitmap DecodePhoto(const std::string& path) {
  FileStream file(path, FileMode::Read);
  canvas::Bitmap photo;
  ImageDecoder::Decode(StreamBytes(file).Get(), photo);
  return photo;
}

inline GrayImage LoadGrayPhoto(const std::string& path) {
  return ImageResizer::ResizeBilinear(ToGrayImage(DecodePhoto(path)), kPhotoWidth, kPhotoHeight);
}

// One of the photos, in color.
inline canvas::Bitmap LoadPhoto() {
  const canvas::Bitmap source = DecodePhoto(PhotoFolder() / "Wood.jpg");

  // Bilinear, in steps of 1/256 pixel.
  canvas::Bitmap photo(kPhotoWidth, kPhotoHeight);
  for (int y = 0; y < kPhotoHeight; ++y) {
    int64_t source_y = int64_t{256} * (source.Height() - 1) * y / kPhotoHeight;
    int below = static_cast<int>(source_y % 256);
    const uint8_t* row = source.Row(static_cast<int>(source_y / 256));
    for (int x = 0; x < kPhotoWidth; ++x) {
      int64_t source_x = int64_t{256} * (source.Width() - 1) * x / kPhotoWidth;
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
