#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/gray_image.h"
#include "readers/matrix/finder_pattern.h"

namespace tavix {

// A bull's-eye whose blur is wider than a module: its core and the ring around it have run into one blob, but of the
// next two rings a little light and shade is left.
struct BlurredBullsEye {
  FinderPattern Pattern;  // about
  bool IsLightOnDark;
};

// Those with modules of about 2.5 to 6 pixels, from top to bottom until there are `most`. `dark` shows the same
// picture.
std::vector<BlurredBullsEye> FindBlurredBullsEyes(const GrayImage& image, const DarkPixels& dark, size_t most);

// Measures a dark one on light ground exactly. Nothing when its rings, blurred as they are, don't explain the picture.
std::optional<FinderPattern> MeasureBlurredBullsEye(const GrayImage& image, const FinderPattern& guess);

}  // namespace tavix
