#include "canvas/pattern.h"

#include <algorithm>
#include <utility>

namespace tavix::canvas {

namespace {

// Each pixel is the mean of two neighbours; the last one of an odd number stands alone.
std::shared_ptr<const Bitmap> Halve(const Bitmap& image, bool in_x) {
  const int step_x = in_x ? 2 : 1;
  const int step_y = in_x ? 1 : 2;
  auto half = std::make_shared<Bitmap>((image.Width() + step_x - 1) / step_x, (image.Height() + step_y - 1) / step_y);
  for (int y = 0; y < half->Height(); ++y) {
    const uint8_t* first = image.Row(y * step_y);
    const uint8_t* second = image.Row(std::min(y * step_y + step_y - 1, image.Height() - 1));
    uint8_t* row = half->Row(y);
    for (int x = 0; x < half->Width(); ++x) {
      const size_t at = size_t{4} * x * step_x;
      const size_t next = size_t{4} * std::min(x * step_x + step_x - 1, image.Width() - 1);
      for (int i = 0; i < 4; ++i) row[4 * x + i] = static_cast<uint8_t>((first[at + i] + second[next + i]) / 2);
    }
  }
  return half;
}

}  // namespace

Pattern Pattern::FromImage(std::shared_ptr<const Bitmap> image, canvas::Extend extend, const DrawingMatrix& matrix) {
  Pattern pattern;
  pattern.Matrix = matrix;
  pattern.Extend = extend;
  const float width = static_cast<float>(image->Width());
  const float height = static_cast<float>(image->Height());
  while (image->Width() > kMaxImageSide) image = Halve(*image, true);
  while (image->Height() > kMaxImageSide) image = Halve(*image, false);
  pattern.Matrix.Scale(width / static_cast<float>(image->Width()), height / static_cast<float>(image->Height()));
  pattern.Image = std::move(image);
  return pattern;
}

}  // namespace tavix::canvas
