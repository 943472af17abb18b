#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/point.h"
#include "canvas/bitmap.h"
#include "canvas/drawing_matrix.h"

namespace tavix::canvas {

// What lies beyond the edges of a pattern.
enum class Extend : uint8_t { Repeat, Mirror, Clamp };

// What a shape is painted with in place of one color: an image, or colors that run from one point to another.
struct Pattern {
  struct Stop {
    float Position;  // from 0 to 1, never less than that of the stop before
    uint32_t Color;  // straight 0xAARRGGBB
  };

  // From the pattern's own coordinates, the pixels of its image, to those of the path.
  DrawingMatrix Matrix;
  canvas::Extend Extend = Extend::Repeat;

  std::shared_ptr<const Bitmap> Image;
  bool IsSmooth = false;  // else every pixel is a copy of the image's nearest one

  // In each direction an image has one unit a pixel. Larger ones than this are reduced first, which takes its time.
  static constexpr int kMaxImageSide = 32767;
  static Pattern FromImage(std::shared_ptr<const Bitmap> image, canvas::Extend extend, const DrawingMatrix& matrix);

  // Without an image:
  PointF Start;
  PointF End;
  std::vector<Stop> Stops;
};

}  // namespace tavix::canvas
