#include "canvas/bitmap.h"

#include <cstdlib>
#include <cstring>

#include "base/exception.h"

namespace tavix::canvas {

void Bitmap::Free::operator()(uint8_t* pixels) const { std::free(pixels); }

Bitmap::Bitmap(int width, int height) {
  if (width > 0 && height > 0 && int64_t{width} * height <= kMaxPixels) {
    // calloc gets large blocks from the system already cleared.
    pixels_.reset(static_cast<uint8_t*>(std::calloc(size_t{4} * width, height)));
  }
  if (!pixels_) {
    throw Exception("Unable to allocate pixels for the bitmap: " + std::to_string(width) + " x " +
                    std::to_string(height) + ".");
  }
  width_ = width;
  height_ = height;
}

Bitmap Bitmap::Clone() const {
  if (IsEmpty()) return {};
  Bitmap copy(width_, height_);
  std::memcpy(copy.Pixels(), Pixels(), ByteCount());
  return copy;
}

uint32_t Bitmap::GetColor(int x, int y) const { return LoadStraight(Row(y) + size_t{4} * x); }
void Bitmap::SetColor(int x, int y, uint32_t argb) { StorePremultiplied(argb, Row(y) + size_t{4} * x); }

void StorePremultiplied(uint32_t argb, uint8_t* pixel) {
  uint32_t alpha = argb >> 24;
  for (int i = 0; i < 3; ++i) pixel[i] = static_cast<uint8_t>(((argb >> 8 * i & 255) * alpha + 127) / 255);
  pixel[3] = static_cast<uint8_t>(alpha);
}

uint32_t LoadStraight(const uint8_t* pixel) {
  uint32_t alpha = pixel[3];
  if (alpha == 0) return 0;
  uint32_t argb = alpha << 24;
  for (int i = 0; i < 3; ++i) {
    uint32_t channel = (255u * pixel[i] + alpha / 2) / alpha;
    argb |= (channel < 255 ? channel : 255) << 8 * i;
  }
  return argb;
}

}  // namespace tavix::canvas
