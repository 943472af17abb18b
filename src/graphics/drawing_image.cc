#include "graphics/drawing_image.h"

#include "base/exception.h"
#include "base/file_stream.h"
#include "base/stream_helpers.h"
#include "graphics/formats/bitmap_encoding.h"
#include "graphics/formats/image_decoder.h"

namespace tavix {

std::shared_ptr<DrawingImage> DrawingImage::FromFile(const std::string& path) {
  FileStream stream(path, FileMode::Read);
  return FromStream(stream);
}

std::shared_ptr<DrawingImage> DrawingImage::FromStream(Stream& stream) {
  canvas::Bitmap bitmap;
  ImageMetadata metadata = ImageDecoder::Decode(StreamBytes(stream).Get(), bitmap);
  return std::make_shared<DrawingBitmap>(std::move(bitmap), metadata);
}

std::shared_ptr<DrawingBitmap> DrawingBitmap::CreateBlank(int width, int height, float dpi_x, float dpi_y) {
  return std::make_shared<DrawingBitmap>(canvas::Bitmap(width, height), ImageMetadata::FromResolution(dpi_x, dpi_y));
}

std::shared_ptr<DrawingImage> DrawingBitmap::Clone() const {
  auto copy = std::make_shared<DrawingBitmap>(GetBitmap().Clone());
  copy->SetResolution(GetHorizontalResolution(), GetVerticalResolution());
  return copy;
}

void DrawingBitmap::Save(Stream& stream, ImageFormat format) const {
  constexpr int kBestQuality = 100;
  std::vector<uint8_t> file;
  switch (format) {
    case ImageFormat::Jpeg:
      file = BitmapEncoding::ToJpegBytes(GetBitmap(), kBestQuality);
      break;
    case ImageFormat::Png:
    case ImageFormat::Bmp:
    case ImageFormat::Tiff:
      file = BitmapEncoding::ToPngBytes(GetBitmap(), GetHorizontalResolution(), GetVerticalResolution());
      break;
    default:
      throw InvalidOperationException(std::string("An image cannot be saved in the format ") +
                                      ImageFormatSniffer::GetFormatName(format) + ".");
  }
  stream.Write(file.data(), file.size());
}

}  // namespace tavix
