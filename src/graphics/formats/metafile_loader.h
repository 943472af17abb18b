#pragma once

#include "base/stream.h"
#include "canvas/bitmap.h"
#include "graphics/formats/image_metadata.h"

namespace tavix {

// A metafile drawn at its own size.
struct MetafilePicture {
  canvas::Bitmap Bitmap;
  ImageMetadata Metadata;
};

// Draws the EMF or WMF file in the stream.
using MetafileLoader = MetafilePicture (*)(Stream& stream, ImageFormat format);

// The players of metafiles stand above the image formats and register here, once, before any image is loaded. Without
// them a metafile is refused like a file of an unknown format.
void RegisterMetafileLoader(MetafileLoader loader);

}  // namespace tavix
