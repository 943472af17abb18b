#pragma once

#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/gray_image.h"
#include "imaging/vector2.h"

namespace tavix {

// A straight border between dark and light. Who walks along it from start to end has the dark on the right.
struct StraightEdge {
  Vector2 Start;
  Vector2 End;
};

// The edges that cross at least `least_rows` rows of the picture: all that are at least as long and no more than about
// 60 degrees from upright. Of two edges at a right angle that leaves at least one. `dark` shows the same picture as
// `image`.
std::vector<StraightEdge> FindSteepEdges(const GrayImage& image, const DarkPixels& dark, int least_rows);
// The same for edges no more than about 60 degrees from level.
std::vector<StraightEdge> FindFlatEdges(const GrayImage& image, const DarkPixels& dark, int least_columns);

}  // namespace tavix
