#pragma once

#include <memory>

#include "metafile/scene/drawing_element.h"

namespace tavix {

// A copy of the picture that shows the same, so many times as large: all coordinates in it are multiplied by the
// factor, as are the widths of lines and, unless fonts keep their size, those of letters. Throws ArgumentException when
// the factor is not positive.
std::shared_ptr<const GroupElement> ScalePicture(const std::shared_ptr<const GroupElement>& picture, float factor,
                                                 bool scales_fonts = true);

// Shows the same with smaller numbers, where a coordinate of the picture reaches the limit or a font size exceeds 1296;
// else the picture itself.
std::shared_ptr<const GroupElement> NormalizePicture(const std::shared_ptr<const GroupElement>& picture,
                                                     float coordinate_limit);

}  // namespace tavix
