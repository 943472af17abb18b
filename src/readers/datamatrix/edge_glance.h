#pragma once

#include "imaging/gray_image.h"
#include "imaging/straight_edges.h"

namespace tavix {

// Whether an edge may belong to one of the two solid lines of a symbol. It has a good chance when dark and light take
// turns beside it as modules do.
enum class LineChance { None, Small, Good };

// A look at some of the pixels around an edge. It leaves out most edges of letters and textures, long before anything
// is measured.
LineChance GlanceAtEdge(const GrayImage& image, const StraightEdge& edge);

}  // namespace tavix
