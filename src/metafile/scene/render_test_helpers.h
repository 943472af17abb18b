#pragma once

#include "canvas/canvas.h"
#include "metafile/scene/canvas_renderer.h"

namespace tavix {

// The picture on white.
inline canvas::Bitmap Render(const DrawingElement& picture, int width, int height, float scale = 1) {
  canvas::Bitmap bitmap(width, height);
  canvas::Canvas canvas(bitmap);
  canvas.Clear(0xFFFFFFFF);
  canvas.SetMatrix(DrawingMatrix(scale, 0, 0, scale, 0, 0));
  PaintingLimit limit;
  CanvasRenderer(canvas, limit).Render(picture);
  return bitmap;
}

}  // namespace tavix
