#pragma once

#include <cstdint>
#include <span>

namespace tavix {

enum class ImageFormat : int32_t {
  Unknown = 0,
  Emf = 2,
  Wmf = 3,
  Pict = 4,
  Jpeg = 5,
  Png = 6,
  Bmp = 7,  // also without the file header, as clipboards and metafiles hold it
  Tiff = 8,
  Gif = 9,
  Pdf = 32,
  Svg = 36,
  Jpeg2000 = 42,
  Ico = 43,
};

// Tells what kind of file some bytes are by how they begin.
class ImageFormatSniffer {
 public:
  static ImageFormat DetectFormatOfBytes(std::span<const uint8_t> file);

  // The name of a format for messages: "PNG".
  static const char* GetFormatName(ImageFormat format);
};

}  // namespace tavix
