#include "graphics/formats/image_format_sniffer.h"

#include <algorithm>
#include <string_view>

#include "graphics/formats/byte_view.h"

namespace tavix {
namespace {

bool StartsWith(std::span<const uint8_t> file, std::string_view signature) {
  return file.size() >= signature.size() && std::equal(signature.begin(), signature.end(), file.begin(),
                                                       [](char a, uint8_t b) { return static_cast<uint8_t>(a) == b; });
}

bool IsWmf(const ByteView& file) {
  constexpr uint32_t kPlaceableKey = 0x9AC6CDD7;
  if (file.Size() >= 18 && file.Little16(0) <= 1 && file.Little16(2) == 9 && file.Little16(16) == 0) return true;
  return file.Size() >= 6 && file.Little32(0) == kPlaceableKey && file.Little16(4) == 0;
}

bool IsEmf(const ByteView& file) {
  constexpr uint32_t kSignature = 0x464D4520;  // " EMF"
  return file.Little32(0) == 1 && file.Little32(40) == kSignature;
}

bool HasBitmapDepth(uint16_t planes, uint16_t bit_count) {
  constexpr uint16_t kBitCounts[] = {1, 4, 8, 16, 24, 32};
  return planes == 1 && std::ranges::find(kBitCounts, bit_count) != std::end(kBitCounts);
}

bool IsBmp(const ByteView& file) {
  if (file.Little16(0) != 0x4D42) return false;  // "BM"
  uint32_t file_size = file.Little32(2);
  uint32_t bits_offset = file.Little32(10);
  if (file_size != 0 && bits_offset > file_size) return false;
  uint32_t header_size = file.Little32(14);
  if (header_size == 12) return HasBitmapDepth(file.Little16(22), file.Little16(24));
  return header_size >= 16 && HasBitmapDepth(file.Little16(26), file.Little16(28));
}

bool IsBareBitmap(const ByteView& file) {
  return file.Little32(0) == 40 && HasBitmapDepth(file.Little16(12), file.Little16(14));
}

bool IsPict(const ByteView& file) {
  if (file.Size() <= 12) return false;
  if (file.Big16(10) == 0x0111) return file.Big16(22) == 0x1101;
  return file.Big16(10) == 0x0011 && file.Big16(12) == 0x02FF;
}

// An SVG document may hide its root element behind an XML declaration and comments.
bool IsSvg(std::span<const uint8_t> file) {
  auto contains = [&](size_t window, std::string_view marker) {
    auto begin = file.begin();
    auto end = begin + static_cast<ptrdiff_t>(std::min(file.size(), window));
    return std::search(begin, end, marker.begin(), marker.end()) != end;
  };
  return contains(512, "<svg") || (contains(512, "<?xml") && contains(1024, "<svg"));
}

bool IsIco(const ByteView& file) {
  size_t count = file.Little16(4);
  if (file.Little16(0) != 0 || file.Little16(2) != 1 || count == 0 || file.Size() < 6 + 16 * count) return false;
  for (size_t entry = 6; entry < 6 + 16 * count; entry += 16) {
    if (file.U8(entry + 3) != 0 || file.Little16(entry + 4) > 1) return false;
  }
  return true;
}

}  // namespace

ImageFormat ImageFormatSniffer::DetectFormatOfBytes(std::span<const uint8_t> file) {
  // The strict tests come before the loose ones.
  ByteView view(file);
  if (IsWmf(view)) return ImageFormat::Wmf;
  if (IsEmf(view)) return ImageFormat::Emf;
  if (StartsWith(file, "\xFF\xD8")) return ImageFormat::Jpeg;
  if (StartsWith(file, "\x89PNG\r\n\x1A\n")) return ImageFormat::Png;
  if (IsBmp(view)) return ImageFormat::Bmp;
  if (IsPict(view)) return ImageFormat::Pict;
  if (StartsWith(file, "GIF")) return ImageFormat::Gif;
  if (StartsWith(file, "II") || StartsWith(file, "MM")) return ImageFormat::Tiff;
  if (StartsWith(file, "%PDF")) return ImageFormat::Pdf;
  if (IsSvg(file)) return ImageFormat::Svg;
  if (StartsWith(view.From(4), "jP  \r\n")) return ImageFormat::Jpeg2000;
  if (IsIco(view)) return ImageFormat::Ico;
  if (IsBareBitmap(view)) return ImageFormat::Bmp;
  return ImageFormat::Unknown;
}

const char* ImageFormatSniffer::GetFormatName(ImageFormat format) {
  switch (format) {
    case ImageFormat::Emf:
      return "EMF";
    case ImageFormat::Wmf:
      return "WMF";
    case ImageFormat::Pict:
      return "PICT";
    case ImageFormat::Jpeg:
      return "JPEG";
    case ImageFormat::Png:
      return "PNG";
    case ImageFormat::Bmp:
      return "BMP";
    case ImageFormat::Tiff:
      return "TIFF";
    case ImageFormat::Gif:
      return "GIF";
    case ImageFormat::Pdf:
      return "PDF";
    case ImageFormat::Svg:
      return "SVG";
    case ImageFormat::Jpeg2000:
      return "JPEG 2000";
    case ImageFormat::Ico:
      return "ICO";
    case ImageFormat::Unknown:
      break;
  }
  return "unknown";
}

}  // namespace tavix
