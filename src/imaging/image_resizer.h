#pragma once

#include "imaging/gray_image.h"

namespace tavix {

// Brings an image to a new size. An empty source gives a white image.
namespace ImageResizer {

// Between the four nearest pixels, rounded down. The last column and row of the source are approached, not reached.
GrayImage ResizeBilinear(const GrayImage& image, int width, int height);
GrayImage ResizeNearest(const GrayImage& image, int width, int height);
// Twice as wide and high, on cubic curves through the pixels: lines as fine as a pixel keep most of their contrast. A
// part of a picture gives the same wherever it is cut out, but for two pixels at its edges.
GrayImage DoubleSize(const GrayImage& image);

}  // namespace ImageResizer
}  // namespace tavix
