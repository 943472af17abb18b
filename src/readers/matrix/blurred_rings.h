#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/matrix/blurred_modules.h"
#include "readers/matrix/finder_pattern.h"

namespace tavix {

// Measures a finder pattern whose rings have no edges any more, as blur has mixed them: finds the place where they
// explain the picture best. `guess` may be wrong by a module.
//
// `rings` are the modules around the center, as many to all sides, that are the same for all such patterns. Nothing
// when they leave more than `most_noise` of the contrast unexplained.
std::optional<FinderPattern> MeasureBlurredRings(const GrayImage& image, const FinderPattern& guess,
                                                 const KnownModules& rings, float most_noise);

}  // namespace tavix
