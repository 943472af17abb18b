#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"
#include "imaging/gray_histogram.h"
#include "imaging/quadrilateral.h"
#include "imaging/rasters.h"

namespace tavix {

// Pixels at equal steps in memory: a row or a column of an image.
struct PixelLine {
  const uint8_t* First;
  ptrdiff_t Step;

  uint8_t operator[](ptrdiff_t index) const { return First[index * Step]; }
};

// The image on which all readers work: 0 is black, 255 white.
class GrayImage : public Raster<uint8_t> {
 public:
  using Raster::Raster;
  GrayImage() = default;
  // Copies the bytes. Throws ArgumentException unless the width is positive and the bytes fill whole rows.
  GrayImage(std::span<const uint8_t> pixels, int width);

  GrayImage(GrayImage&&) noexcept = default;
  GrayImage& operator=(GrayImage&&) noexcept = default;
  // The same pixels; nothing that was computed from them.
  GrayImage Clone() const { return *this; }

  // Promises that nobody writes to the pixels any more: the thresholds of whole rows and columns are then calculated
  // once. For the scan's own image, whose readers ask for them again and again.
  void Freeze() { frozen_ = true; }

  PixelLine GetRow(int y) const { return {Row(y), 1}; }
  PixelLine GetColumn(int x) const { return {Row(0) + x, Width}; }

  bool Contains(Point point) const { return point.X >= 0 && point.X < Width && point.Y >= 0 && point.Y < Height; }
  // The nearest point of the image, which may not be empty.
  Point Clip(Point point) const;

  // For single pixels; loops walk rows. Throws IndexOutOfRangeException when Y * Width + X lies outside the array: a
  // point just right of the image is the first pixel of the next row.
  uint8_t GetPixel(Point point) const;
  // 255 outside the image.
  uint8_t GetPixelOrWhite(int x, int y) const { return Contains({x, y}) ? Row(y)[x] : 255; }
  // Does nothing outside the image.
  void SetPixelInside(int x, int y, uint8_t value) {
    if (Contains({x, y})) Row(y)[x] = value;
  }

  // Lines are clipped at both ends first and hold both ends. On an empty image they throw IndexOutOfRangeException.

  std::vector<Point> GetLinePoints(Point from, Point to) const;
  // The lengths of the dark (below the threshold) and light runs, in turn, from `from` on. Whether the first run is
  // dark tells the first pixel.
  std::vector<int32_t> GetRunLengths(Point from, Point to, int threshold) const;
  // The threshold of the gray values on the line, or on its whole row or column when it is level or upright: 1 to 255,
  // a value below it is dark.
  uint8_t GetLineThreshold(Point a, Point b) const;

  // The threshold of a rectangle inside the image: the middle between the dark pixels and the darkest light one. A
  // rectangle without width or height counts as a line. Throws ScanFailureException when all pixels are black.
  uint8_t GetMiddleThresholdIn(const Rectangle& rectangle) const;
  // That of the rectangle which the first three corners span.
  uint8_t GetRegionThreshold(const Quadrilateral& corners) const;
  // That of the whole image, computed once: later changes of the pixels don't count.
  uint8_t GetThreshold() const;

 protected:
  GrayImage(const GrayImage& other) : Raster(other) {}

 private:
  uint8_t GetRowThreshold(int y) const;
  uint8_t GetColumnThreshold(int x) const;

  mutable uint8_t threshold_ = 0;  // 0: not known yet, as below
  bool frozen_ = false;
  // Of a frozen image only, each filled when first asked for.
  mutable std::vector<uint8_t> row_thresholds_;
  mutable std::vector<uint8_t> column_thresholds_;
};

}  // namespace tavix
