#include "graphics/formats/image_metadata.h"

#include <algorithm>
#include <cmath>

#include "graphics/formats/bitmap_info_header.h"
#include "graphics/formats/byte_view.h"

namespace tavix {
namespace {

constexpr double kInchesPerMeter = 39.37007874015748;
constexpr double kCentimetersPerInch = 2.54;

// As the file states it, in dots per inch; 0 when it does not.
struct Resolution {
  double X = 0;
  double Y = 0;
};

Resolution ReadBmp(const ByteView& file) {
  bool has_file_header = file.Big16(0) == 0x424D;  // "BM"
  BitmapInfoHeader header = BitmapInfoHeader::Read(file.From(has_file_header ? 14 : 0));
  return {header.HorizontalPixelsPerMeter / kInchesPerMeter, header.VerticalPixelsPerMeter / kInchesPerMeter};
}

Resolution ReadPng(const ByteView& file) {
  constexpr uint32_t kEnd = 0x49454E44;              // "IEND"
  constexpr uint32_t kPixelDimensions = 0x70485973;  // "pHYs"
  constexpr uint8_t kPixelsPerMeter = 1;
  for (uint64_t chunk = 8; chunk < file.Size(); chunk += uint64_t{12} + file.Big32(chunk)) {
    uint32_t type = file.Big32(chunk + 4);
    if (type == kEnd) break;
    if (type == kPixelDimensions) {
      if (file.U8(chunk + 16) != kPixelsPerMeter) break;
      return {file.Big32(chunk + 8) / kInchesPerMeter, file.Big32(chunk + 12) / kInchesPerMeter};
    }
  }
  return {};
}

// `tiff` starts with the byte order mark: a TIFF file, or the EXIF part of a JPEG file.
Resolution ReadTiff(const ByteView& tiff) {
  constexpr uint16_t kXResolution = 282, kYResolution = 283, kResolutionUnit = 296;
  constexpr uint16_t kCentimeter = 3;
  bool big = tiff.Big16(0) == 0x4D4D;  // "MM"
  auto u16 = [&](uint64_t at) { return big ? tiff.Big16(at) : tiff.Little16(at); };
  auto u32 = [&](uint64_t at) { return big ? tiff.Big32(at) : tiff.Little32(at); };
  // A fraction, of which only the whole part counts.
  auto quotient = [&](uint64_t at) { return u32(at + 4) == 0 ? 0.0 : u32(at) / u32(at + 4); };
  if (u16(2) != 42) return {};

  Resolution resolution;
  double factor = 1;
  uint64_t directory = u32(4);
  uint64_t end = std::min<uint64_t>(directory + 2 + uint64_t{12} * u16(directory), tiff.Size());
  for (uint64_t entry = directory + 2; entry < end; entry += 12) {
    uint16_t tag = u16(entry);
    if (tag == kXResolution) resolution.X = quotient(u32(entry + 8));
    if (tag == kYResolution) resolution.Y = quotient(u32(entry + 8));
    if (tag == kResolutionUnit && u16(entry + 8) == kCentimeter) factor = kCentimetersPerInch;
  }
  return {resolution.X * factor, resolution.Y * factor};
}

// The last segment before the picture that states a resolution counts.
Resolution ReadJpeg(const ByteView& file) {
  constexpr uint8_t kJfif = 0xE0, kExif = 0xE1;
  constexpr uint32_t kExifName = 0x45786966;  // "Exif"
  constexpr uint8_t kPerInch = 1, kPerCentimeter = 2;
  Resolution resolution;
  for (uint64_t at = 2; at < file.Size();) {
    // Stray and fill bytes may stand before a marker.
    if (file.U8(at++) != 0xFF) continue;
    uint8_t marker = file.U8(at);
    if (marker == 0x00 || marker == 0xFF) continue;
    bool starts_frame = marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xCC;
    if (starts_frame) return resolution;

    // Its length, then its data.
    uint16_t length = file.Big16(at + 1);
    ByteView segment(file.From(at + 1, length));
    if (marker == kJfif) {
      uint8_t unit = segment.U8(9);
      double factor = unit == kPerCentimeter ? kCentimetersPerInch : 1;
      if (unit == kPerInch || unit == kPerCentimeter) {
        resolution = {segment.Big16(10) * factor, segment.Big16(12) * factor};
      }
    } else if (marker == kExif && segment.Big32(2) == kExifName) {
      Resolution exif = ReadTiff(ByteView(segment.From(8)));
      if (exif.X > 0 && exif.Y > 0) resolution = exif;
    }
    at += 1 + length;
  }
  return {};  // no picture follows
}

}  // namespace

ImageMetadata ImageMetadata::FromResolution(double dpi_x, double dpi_y) {
  auto usable = [](double dpi) { return dpi > 0 && std::isfinite(dpi); };
  if (!usable(dpi_x) || !usable(dpi_y)) return {};
  return {static_cast<float>(dpi_x), static_cast<float>(dpi_y)};
}

ImageMetadata ImageMetadata::Read(std::span<const uint8_t> file, ImageFormat format) {
  ByteView view(file);
  Resolution resolution;
  if (format == ImageFormat::Bmp) resolution = ReadBmp(view);
  if (format == ImageFormat::Png) resolution = ReadPng(view);
  if (format == ImageFormat::Tiff) resolution = ReadTiff(view);
  if (format == ImageFormat::Jpeg) resolution = ReadJpeg(view);
  return FromResolution(resolution.X, resolution.Y);
}

}  // namespace tavix
