#pragma once

#include <memory>

#include "canvas/bitmap.h"
#include "graphics/drawing_brush.h"

namespace tavix {

// Draws the area around the brush's outline, before its transform, into a picture of 100 x 100 pixels that is then
// stretched over it. Null when the brush has no colors for its outline.
std::shared_ptr<const canvas::Bitmap> RenderPathGradient(const PathGradientBrush& brush);

}  // namespace tavix
