#pragma once

#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"
#include "readers/pdf417/pattern_likeness.h"

namespace tavix {

// A place where guards may run across rows or columns of pixels.
struct GuardSeed {
  Guard Kind;
  Vector2 Left;   // where the guard begins, as rows are read
  Vector2 Along;  // as rows are read, at right angles to the bars and of length 1; roughly
  double Module;  // its width in pixels
};

// Look for guards with modules of about 1.2 to 3 pixels; larger ones show in smaller copies of the picture.
std::vector<GuardSeed> FindPdf417Guards(const DarkPixels& picture);
// Those of MicroPDF417 at the left.
std::vector<GuardSeed> FindRowAddresses(const DarkPixels& picture);

}  // namespace tavix
