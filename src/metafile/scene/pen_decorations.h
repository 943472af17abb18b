#pragma once

#include <vector>

#include "metafile/scene/drawing_element.h"

namespace tavix {

// True for pens that do more than a canvas can stroke: they put arrows and other shapes on the ends of lines, or draw
// several lines beside one another.
bool HasDecorations(const DrawingPen& pen);

// What such a pen draws along a path, in order, with pens that have no decorations. Lines end a little earlier where a
// shape would not cover their end; closed figures have no ends.
std::vector<PathElement> DecorateLine(const DrawingPath& path, const DrawingPen& pen);

}  // namespace tavix
