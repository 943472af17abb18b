#pragma once

#include <vector>

#include "imaging/gray_image.h"
#include "readers/qr/finder_pattern.h"

namespace tavix {

// All finder patterns of an image, from the top. `known` ones are not looked for again.
//
// Any straight line through the middle of the pattern crosses it in the proportions 1 : 1 : 3 : 1 : 1, dark and light in
// turn, however the symbol lies. So rows are searched for these; what then shows them along the column too is measured.
std::vector<FinderPattern> FindFinderPatterns(const GrayImage& image, const std::vector<FinderPattern>& known);

// The image at half its size, each pixel the mean of four.
GrayImage HalveImage(const GrayImage& image);

}  // namespace tavix
