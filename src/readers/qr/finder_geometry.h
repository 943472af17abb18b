#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/common/finder_pattern.h"

namespace tavix {

// Measures the finder pattern around a place in its core: center, size, slant and rotation, to a fraction of a pixel.
// `across` and `down` are about the lengths of a module along the row and the column through that place.
// Nothing when there is no such pattern.
std::optional<FinderPattern> MeasureFinder(const GrayImage& image, Vector2 center, double across, double down);

// Looks for a damaged pattern around the place where it should be, at most `reach` modules away.
std::optional<FinderPattern> FindDamagedFinder(const GrayImage& image, const FinderPattern& expected, double reach);

}  // namespace tavix
