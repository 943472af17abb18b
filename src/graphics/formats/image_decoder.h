#pragma once

#include <cstdint>
#include <span>

#include "canvas/bitmap.h"
#include "graphics/formats/image_metadata.h"

namespace tavix {

// How the pixels of a delivered row lie in memory.
enum class RowFormat {
  Bgra,  // 4 bytes a pixel, premultiplied: rows of a canvas::Bitmap
  Gray   // 1 byte a pixel, opaque
};

// Takes a picture row by row while it is decoded, so that a caller who wants no colours never holds them.
class RowReceiver {
 public:
  virtual ~RowReceiver() = default;

  // True: a file that is itself gray and opaque comes as RowFormat::Gray. Its gray equals canvas::GrayOfPixel of the
  // colour row that would come otherwise.
  virtual bool TakesGrayRows() const { return false; }

  // True: a metafile, which has no pixels of its own, comes as large as it can, by the enlargement that the metadata
  // tells.
  virtual bool TakesEnlargedMetafiles() const { return false; }

  // Comes once, before the first row, with a size that is within the limit. All rows have the given format.
  virtual void Begin(int width, int height, RowFormat format) = 0;

  // `pixels` is valid during the call only. Each row comes at most once, in any order; rows that a file cut short does
  // not reach never come and count as transparent, which a scan sees as white.
  virtual void Row(int y, const uint8_t* pixels) = 0;
};

// Image files into pixels: PNG, JPEG, GIF, BMP, ICO, TIFF, EMF and WMF, told apart by their first bytes; the first
// frame or page only. A bitmap without file header counts as BMP.
class ImageDecoder {
 public:
  // Throws ArgumentException, which names the fault, when the bytes are no image of these formats, when not one row can
  // be decoded or when the data is damaged; a file that only ends early is no failure. A picture of more than
  // `max_pixels` is refused before memory is asked for. What the receiver throws passes through.
  static ImageMetadata Decode(std::span<const uint8_t> file, RowReceiver& receiver,
                              int64_t max_pixels = canvas::kMaxPixels);

  // The same into a bitmap.
  static ImageMetadata Decode(std::span<const uint8_t> file, canvas::Bitmap& bitmap,
                              int64_t max_pixels = canvas::kMaxPixels);
};

}  // namespace tavix
