#include "graphics/drawing_image.h"

#include "base/exception.h"
#include "base/file_stream.h"
#include "base/stream_helpers.h"
#include "canvas/canvas.h"
#include "canvas/geometry_helpers.h"
#include "graphics/formats/bitmap_encoding.h"
#include "graphics/formats/image_decoder.h"

namespace tavix {

std::shared_ptr<DrawingImage> DrawingImage::FromFile(const std::string& path) {
  FileStream stream(path, FileMode::Read);
  return FromStream(stream);
}

std::shared_ptr<DrawingImage> DrawingImage::FromStream(Stream& stream) {
  const StreamBytes bytes(stream);
  const std::span<const uint8_t> file = bytes.Get();
  canvas::Bitmap bitmap;
  const ImageMetadata metadata = ImageDecoder::Decode(file, bitmap);
  const ImageFormat format = ImageFormatSniffer::DetectFormatOfBytes(file);
  if (format == ImageFormat::Emf || format == ImageFormat::Wmf) {
    auto copy = std::make_shared<const std::vector<uint8_t>>(file.begin(), file.end());
    return std::make_shared<DrawingMetafile>(std::move(bitmap), metadata, format, std::move(copy));
  }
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

void DrawingBitmap::DrawInto(DrawingBitmap& target, const Rectangle& destination, const Rectangle& source, bool flip_x,
                             bool flip_y) const {
  if (destination.Width <= 0 || destination.Height <= 0) return;
  const RectangleF area = GeometryHelpers::ToFloats(destination);
  const float left = flip_x ? area.Right() : area.X;
  const float right = flip_x ? area.X : area.Right();
  const float top = flip_y ? area.Bottom() : area.Y;
  const float bottom = flip_y ? area.Y : area.Bottom();
  canvas::Canvas(target.GetBitmap())
      .DrawImage(GetBitmap(), GeometryHelpers::ToFloats(source), {left, top}, {right, top}, {left, bottom});
}

std::shared_ptr<DrawingImage> DrawingMetafile::Clone() const {
  const auto metadata = ImageMetadata::FromResolution(GetHorizontalResolution(), GetVerticalResolution());
  return std::make_shared<DrawingMetafile>(GetBitmap().Clone(), metadata, format_, file_);
}

void DrawingMetafile::Save(Stream& stream, ImageFormat format) const {
  if (format == format_) {
    stream.Write(file_->data(), file_->size());
  } else {
    DrawingBitmap::Save(stream, format);
  }
}

}  // namespace tavix
