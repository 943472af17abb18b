#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/rectangle.h"
#include "base/size.h"
#include "base/stream.h"
#include "canvas/bitmap.h"
#include "graphics/formats/image_metadata.h"

namespace tavix {

// A picture with its resolution: loaded from a file, or drawn here. Held by std::shared_ptr.
class DrawingImage {
 public:
  virtual ~DrawingImage() = default;

  // Both throw ArgumentException, which names the fault, when the data is no image that can be decoded; the file also
  // IOException. The stream is read from its start and stays open.
  static std::shared_ptr<DrawingImage> FromFile(const std::string& path);
  static std::shared_ptr<DrawingImage> FromStream(Stream& stream);

  // A copy with pixels of its own.
  virtual std::shared_ptr<DrawingImage> Clone() const = 0;

  // Appends the picture as a file of the given format to the stream.
  virtual void Save(Stream& stream, ImageFormat format) const = 0;

  canvas::Bitmap& GetBitmap() { return bitmap_; }
  const canvas::Bitmap& GetBitmap() const { return bitmap_; }
  Size GetSize() const { return {bitmap_.Width(), bitmap_.Height()}; }

  // Dots per inch, always positive.
  float GetHorizontalResolution() const { return metadata_.HorizontalResolution; }
  float GetVerticalResolution() const { return metadata_.VerticalResolution; }
  // May change at any time: the pixels stay as they are. When a value is not positive, both become 96.
  void SetResolution(float dpi_x, float dpi_y) { metadata_ = ImageMetadata::FromResolution(dpi_x, dpi_y); }

 protected:
  DrawingImage(canvas::Bitmap bitmap, const ImageMetadata& metadata)
      : bitmap_(std::move(bitmap)), metadata_(metadata) {}

 private:
  canvas::Bitmap bitmap_;
  ImageMetadata metadata_;
};

// A picture made of pixels.
class DrawingBitmap : public DrawingImage {
 public:
  explicit DrawingBitmap(canvas::Bitmap bitmap, const ImageMetadata& metadata = {})
      : DrawingImage(std::move(bitmap), metadata) {}

  // Transparent. Throws tavix::Exception when a side is not positive or the picture is too large.
  static std::shared_ptr<DrawingBitmap> CreateBlank(int width, int height, float dpi_x = 96, float dpi_y = 96);

  std::shared_ptr<DrawingImage> Clone() const override;

  // JPEG gives JPEG of the best quality; PNG, BMP and TIFF give PNG. Other formats: InvalidOperationException.
  void Save(Stream& stream, ImageFormat format) const override;

  // Straight 0xAARRGGBB.
  uint32_t GetPixel(int x, int y) const { return GetBitmap().GetColor(x, y); }

  // Draws a part of this picture onto a rectangle of another one, with the nearest pixel for each pixel; mirrored in
  // its place if asked.
  void DrawInto(DrawingBitmap& target, const Rectangle& destination, const Rectangle& source, bool flip_x = false,
                bool flip_y = false) const;
};

// The pixels of an EMF or WMF file, with the file itself.
class DrawingMetafile : public DrawingBitmap {
 public:
  using FileBytes = std::shared_ptr<const std::vector<uint8_t>>;

  DrawingMetafile(canvas::Bitmap bitmap, const ImageMetadata& metadata, ImageFormat format, FileBytes file)
      : DrawingBitmap(std::move(bitmap), metadata), format_(format), file_(std::move(file)) {}

  std::shared_ptr<DrawingImage> Clone() const override;

  // In its own format the file as it was loaded, whatever has been drawn into the bitmap since; in others the bitmap.
  void Save(Stream& stream, ImageFormat format) const override;

 private:
  ImageFormat format_;
  FileBytes file_;
};

}  // namespace tavix
