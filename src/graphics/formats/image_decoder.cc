#include "graphics/formats/image_decoder.h"

#include <cstring>
#include <string>
#include <utility>

#include "base/exception.h"
#include "base/memory_stream.h"
#include "graphics/formats/codecs.h"
#include "graphics/formats/metafile_loader.h"

namespace tavix {
namespace {

MetafileLoader metafile_loader = nullptr;

ImageMetadata DecodeMetafile(std::span<const uint8_t> file, ImageFormat format, bool is_enlarged,
                             DecoderOutput& output) {
  MetafilePicture picture = metafile_loader(file, format, is_enlarged, output.MaxPixels());
  const canvas::Bitmap& bitmap = picture.Bitmap;
  output.Begin(bitmap.Width(), bitmap.Height());
  for (int y = 0; y < bitmap.Height(); ++y) output.Row(y, bitmap.Row(y));
  return picture.Metadata;
}

class BitmapReceiver : public RowReceiver {
 public:
  explicit BitmapReceiver(canvas::Bitmap& bitmap) : bitmap_(bitmap) {}
  void Begin(int width, int height, RowFormat) override { bitmap_ = canvas::Bitmap(width, height); }
  void Row(int y, const uint8_t* pixels) override { std::memcpy(bitmap_.Row(y), pixels, bitmap_.RowBytes()); }

 private:
  canvas::Bitmap& bitmap_;
};

}  // namespace

void RegisterMetafileLoader(MetafileLoader loader) { metafile_loader = loader; }

ImageMetadata ImageDecoder::Decode(std::span<const uint8_t> file, RowReceiver& receiver, int64_t max_pixels) {
  ImageFormat format = ImageFormatSniffer::DetectFormatOfBytes(file);
  DecoderOutput output(format, receiver, max_pixels);
  switch (format) {
    case ImageFormat::Png:
      DecodePng(file, output);
      break;
    case ImageFormat::Jpeg:
      DecodeJpeg(file, output);
      break;
    case ImageFormat::Gif:
      DecodeGif(file, output);
      break;
    case ImageFormat::Bmp:
      DecodeBmp(file, output);
      break;
    case ImageFormat::Ico:
      DecodeIco(file, output);
      break;
    case ImageFormat::Tiff:
      DecodeTiff(file, output);
      break;
    case ImageFormat::Emf:
    case ImageFormat::Wmf:
      if (metafile_loader) return DecodeMetafile(file, format, receiver.TakesEnlargedMetafiles(), output);
      [[fallthrough]];
    default:
      throw ArgumentException(std::string("The data is no image of a supported format; its format is ") +
                              ImageFormatSniffer::GetFormatName(format) + ".");
  }
  if (!output.HasRows()) output.Fail("it ends before the first row of pixels");
  return ImageMetadata::Read(file, format);
}

ImageMetadata ImageDecoder::Decode(std::span<const uint8_t> file, canvas::Bitmap& bitmap, int64_t max_pixels) {
  ImageFormat format = ImageFormatSniffer::DetectFormatOfBytes(file);
  if (metafile_loader && (format == ImageFormat::Emf || format == ImageFormat::Wmf)) {
    MetafilePicture picture = metafile_loader(file, format, /*is_enlarged=*/false, max_pixels);
    bitmap = std::move(picture.Bitmap);
    return picture.Metadata;
  }
  BitmapReceiver receiver(bitmap);
  return Decode(file, receiver, max_pixels);
}

}  // namespace tavix
