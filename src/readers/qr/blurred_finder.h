#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/matrix/finder_pattern.h"

namespace tavix {

// Whether blur mixes the light ring of a finder pattern with the dark ones beside it.
bool IsBlurred(const GrayImage& image, const FinderPattern& finder);

// Measures a finder pattern that is blurred, so that its rings have no edges any more. `guess` may be wrong by a module.
// Nothing when the pattern is not to be seen there.
std::optional<FinderPattern> MeasureBlurredFinder(const GrayImage& image, const FinderPattern& guess);

}  // namespace tavix
