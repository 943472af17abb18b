#pragma once

#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/gray_image.h"
#include "readers/qr/finder_pattern.h"

namespace tavix {

// The finder patterns of an image, given in gray and in black and white, with modules of about 1 to 4 pixels, from the
// top, but none of the `known` ones. On a page full of them the search ends early.
//
// Any straight line through the middle of the pattern crosses it in the proportions 1 : 1 : 3 : 1 : 1, dark and light
// in turn, however the symbol lies. So rows are searched for these; what then shows them along the column too is
// measured.
std::vector<FinderPattern> FindFinderPatterns(const GrayImage& image, const DarkPixels& dark,
                                              const std::vector<FinderPattern>& known);

}  // namespace tavix
