#pragma once

#include <cstdint>
#include <span>

#include "canvas/bitmap.h"
#include "graphics/formats/image_metadata.h"

namespace tavix {

// A metafile drawn into pixels.
struct MetafilePicture {
  canvas::Bitmap Bitmap;
  ImageMetadata Metadata;
};

// Draws an EMF or WMF file: at its own size, or enlarged by a whole number, which the metadata tells, so that a scan
// sees all there is. Throws ArgumentException, which names the fault, when it can't be played or has more than
// `max_pixels` at its own size.
using MetafileLoader = MetafilePicture (*)(std::span<const uint8_t> file, ImageFormat format, bool is_enlarged,
                                           int64_t max_pixels);

// The players of metafiles stand above the image formats and register here, once, before any image is loaded. Without
// them a metafile is refused like a file of an unknown format.
void RegisterMetafileLoader(MetafileLoader loader);

}  // namespace tavix
