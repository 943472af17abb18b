#pragma once

#include "base/rectangle.h"
#include "canvas/bitmap.h"
#include "canvas/path.h"

namespace tavix::canvas {

// Fills a path with one color and soft edges, inside `area` of the bitmap. Several times faster than cairo for the
// small curves of texts. False when the path is beyond what the rasterizer can hold: nothing is drawn then.
bool FillSmooth(Bitmap& bitmap, const Rectangle& area, const Path& device_path, uint32_t argb);

}  // namespace tavix::canvas
