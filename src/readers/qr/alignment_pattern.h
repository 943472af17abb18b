#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "imaging/vector2.h"

namespace tavix {

// Looks for an alignment pattern, a dark module in a light and a dark ring, around the place where it is expected, at
// most `reach` modules away. `across` and `down` are the ways from a module to its neighbours there. Returns its
// center.
std::optional<Vector2> FindAlignmentPattern(const GrayImage& image, Vector2 expected, Vector2 across, Vector2 down,
                                            double reach);

}  // namespace tavix
