#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace tavix::canvas {

// The most pixels that any image may have; larger ones are refused before memory is asked for.
inline constexpr int64_t kMaxPixels = 268'435'456;

// The one pixel format: bytes B, G, R, A, premultiplied, rows without gaps.
class Bitmap {
 public:
  Bitmap() = default;  // 0 x 0
  // Transparent. Throws tavix::Exception when a side is not positive, the pixels are more than kMaxPixels or there is
  // no memory.
  Bitmap(int width, int height);

  Bitmap(Bitmap&&) = default;
  Bitmap& operator=(Bitmap&&) = default;
  Bitmap Clone() const;

  int Width() const { return width_; }
  int Height() const { return height_; }
  bool IsEmpty() const { return width_ == 0; }
  size_t RowBytes() const { return size_t{4} * width_; }
  size_t ByteCount() const { return RowBytes() * height_; }

  uint8_t* Row(int y) { return pixels_.get() + RowBytes() * y; }
  const uint8_t* Row(int y) const { return pixels_.get() + RowBytes() * y; }
  uint8_t* Pixels() { return pixels_.get(); }
  const uint8_t* Pixels() const { return pixels_.get(); }

  // Straight 0xAARRGGBB; a pixel of alpha 0 reads as 0. For single pixels: loops walk rows.
  uint32_t GetColor(int x, int y) const;
  void SetColor(int x, int y, uint32_t argb);

 private:
  struct Free {
    void operator()(uint8_t* pixels) const;
  };

  int width_ = 0;
  int height_ = 0;
  std::unique_ptr<uint8_t[], Free> pixels_;
};

// Straight 0xAARRGGBB to the four stored bytes and back; back and forth gives the same bytes for every alpha.
void StorePremultiplied(uint32_t argb, uint8_t* pixel);
uint32_t LoadStraight(const uint8_t* pixel);

// The gray in which a scan sees a pixel: the mean of its channels over white.
inline uint8_t GrayOfPixel(const uint8_t* pixel) {
  uint32_t mean = (uint32_t{pixel[0]} + pixel[1] + pixel[2]) * 21846 >> 16;  // / 3, exact up to 765
  return static_cast<uint8_t>(255 - (255 - mean) * pixel[3] / 255);
}

}  // namespace tavix::canvas
