#pragma once

#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/gray_image.h"
#include "readers/aztec/bulls_eye.h"

namespace tavix {

// The bull's-eyes of an image, given in gray and in black and white, with modules of about 1.5 to 6 pixels, but none of
// the `known` ones.
//
// Any straight line through the middle crosses runs of equal length, however the symbol lies: rows are searched for
// these, and what shows them along the column too is measured. A reflection may hide the core. When it hides one side,
// what is left is enough too, if asked for: many things look like that.
std::vector<BullsEye> FindBullsEyes(const GrayImage& image, const DarkPixels& dark, const std::vector<BullsEye>& known,
                                    bool finds_hidden);

}  // namespace tavix
