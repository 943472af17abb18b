#pragma once

#include "imaging/gray_image.h"
#include "imaging/straight_edges.h"

namespace tavix {

// Whether an edge may belong to one of the two solid lines of a symbol. A look at some of the pixels around it leaves
// out most edges of letters and textures, long before anything is measured.
bool MayBeSolidLine(const GrayImage& image, const StraightEdge& edge);

}  // namespace tavix
