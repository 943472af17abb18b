#pragma once

#include <cstdint>

namespace tavix {

class DrawingElement;

// How much there is in a picture, and how large the numbers in it are, without their signs.
struct ElementMagnitudeStats {
  static ElementMagnitudeStats Of(const DrawingElement& picture);

  float LargestCoordinate = 0;  // also widths of lines and the numbers of transforms, but not clips
  float LargestClipCoordinate = 0;
  float LargestFontSize = 0;
  int64_t ElementCount = 0;  // with the figures of shapes, and the curves and runs of lines in these
  int64_t PathCount = 0;     // with the lines under and through texts
  int64_t ImageCount = 0;
};

}  // namespace tavix
