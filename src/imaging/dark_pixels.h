#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "imaging/gray_image.h"
#include "imaging/rasters.h"

namespace tavix {

// A picture in black and white: 1 for each pixel that is darker than the mean of the window around it. Such a window
// follows shadows, and blur that leaves little of the difference between a thin line and its surroundings does no harm.
// Flat areas are light, also in the middle of dark shapes wider than the window of 13 pixels.
class DarkPixels {
 public:
  struct Line {
    PixelLine Pixels;
    int Length;
  };

  explicit DarkPixels(const GrayImage& image);

  int Width() const { return width_; }
  int Height() const { return height_; }
  // With a light pixel in front and at least eight behind.
  const uint8_t* Row(int y) const { return pixels_.data() + y * stride_ + 1; }

  // Whole lines of pixels.
  Line GetRow(int y) const { return {{Row(y), 1}, width_}; }
  Line GetColumn(int x) const { return {{Row(0) + x, stride_}, height_}; }
  // At 45 degrees from a pixel at the left or upper edge downwards, or from one at the left or lower edge upwards.
  Line GetFallingLine(int x, int y) const;
  Line GetRisingLine(int x, int y) const;

  // The first pixels of the dark and light runs of a row, in turn, a dark one first: an even number, the last one up to
  // the width. They stand in `edges`, which is made large enough and serves row after row.
  std::span<const int32_t> FindEdges(int y, std::vector<int32_t>& edges) const;
  // The pixels of a row, from 0 to the height, that are not as dark as those above them. Outside all is light.
  std::span<const int32_t> FindLevelEdges(int y, std::vector<int32_t>& edges) const;

 private:
  int width_;
  int height_;
  ptrdiff_t stride_;
  std::vector<uint8_t, UnfilledAllocator<uint8_t>> pixels_;
};

}  // namespace tavix
