#pragma once

#include <vector>

#include "base/rectangle.h"
#include "imaging/gray_image.h"
#include "imaging/image_binarizer.h"
#include "readers/bars/bar_pattern.h"

namespace tavix {

// Which way to go to cross bars at right angles.
enum class ScanDirection { Rows, Columns };

// A thin strip straight across the bars.
struct BarStrip {
  BarPattern Pattern;
  Rectangle Area;  // in the image, from the first bar to the last one
};

// How strips are spread over an image and made black and white. They are three pixels thick.
struct StripStyle {
  int Count;  // fewer when they would lie closer than 7 pixels
  ImageFilter Filter;
  bool CloseGaps = false;  // blackens pixels between black ones first
  bool Enlarge = false;    // reads fine bars at twice their width
};

// The strips across an area of the image that cross at least three bars.
std::vector<BarStrip> SampleStrips(const GrayImage& image, const Rectangle& area, ScanDirection direction,
                                   const StripStyle& style);

// The same strip from its second bar on. For bars that touch something dark at the edge of a picture.
BarStrip DropFirstBar(const BarStrip& strip, ScanDirection direction);

// Whether bars are so fine that an enlarged image is easier to read: lines across them show many runs of one pixel.
bool HasFineBars(const GrayImage& image, ScanDirection direction);

}  // namespace tavix
