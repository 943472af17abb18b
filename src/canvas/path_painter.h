#pragma once

#include "canvas/bitmap.h"
#include "canvas/drawing_matrix.h"
#include "canvas/paint.h"
#include "canvas/path.h"
#include "canvas/region.h"

namespace tavix::canvas {

// Draws shapes with soft edges, and strokes of every kind, through a matrix that has an area. The clip lies inside the
// bitmap.
void PaintPath(Bitmap& bitmap, const Region& clip, const DrawingMatrix& matrix, const Path& path, const Paint& paint);

// Paints exactly these pixels.
void PaintRegion(Bitmap& bitmap, const Region& region, const DrawingMatrix& matrix, const Paint& paint);

}  // namespace tavix::canvas
