#pragma once

#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"
#include "readers/pdf417/pattern_likeness.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// A place where a guard may run across rows or columns of pixels.
struct GuardSeed {
  Guard Kind;
  Vector2 Left;   // where the guard begins, as rows are read
  Vector2 Along;  // as rows are read, at right angles to the bars and of length 1; roughly
  double Module;  // its width in pixels
};

// Looks for the guards of PDF417 and for the row addresses at the left of MicroPDF417, as far as `types` holds them.
// Their modules are at least `least_module` and about 1.2 to 4 pixels wide; larger ones show in smaller copies of the
// picture.
std::vector<GuardSeed> FindGuards(const DarkPixels& picture, BarCodeReadType types, double least_module);

}  // namespace tavix
