#pragma once

#include <array>

#include "base/rectangle.h"
#include "imaging/gray_image.h"
#include "imaging/window_extremes.h"

namespace tavix {

// The least and the greatest gray value of the window around every pixel, row by row from the top; and how the values
// of a whole image are distributed, and spread over the full range.
class LocalRangeMap {
 public:
  // Windows are 2 * radius + 1 pixels a side and clipped to the image. Keeps a reference to the image.
  LocalRangeMap(const GrayImage& image, int radius) : minimum_rows_(image, radius), maximum_rows_(image, radius) {}

  // To the next row, of which there must be one. The first call moves to the first row.
  void NextRow() {
    minimum_ = minimum_rows_.NextRow();
    maximum_ = maximum_rows_.NextRow();
  }
  // Valid until the next row.
  const uint8_t* Minimum() const { return minimum_; }
  const uint8_t* Maximum() const { return maximum_; }

  static GrayHistogram GetHistogram(const GrayImage& image);
  // When the rectangle pokes out of the image anywhere, it is taken to reach to the right and bottom edges.
  static GrayHistogram GetRegionHistogram(const GrayImage& image, const Rectangle& rectangle);

  // Spreads the gray values that occur over 0 to 255, after cutting off `fraction` of the pixels at either end: what
  // becomes of each value.
  static std::array<uint8_t, 256> ContrastStretch(const GrayHistogram& histogram, float fraction);
  // The same for an image of any numbers, told apart in `level_count` steps from the least to the greatest.
  static GrayImage StretchFloatToGray(const FloatImage& image, int level_count, float fraction);
  // Spreads the values over 0 to 255; equal ones stay as they are.
  static FloatImage NormalizeFloat(const FloatImage& image);

 private:
  WindowExtremes<Least> minimum_rows_;
  WindowExtremes<Greatest> maximum_rows_;
  const uint8_t* minimum_ = nullptr;
  const uint8_t* maximum_ = nullptr;
};

}  // namespace tavix
