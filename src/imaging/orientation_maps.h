#pragma once

#include <array>
#include <vector>

#include "base/rectangle.h"
#include "imaging/gray_image.h"

namespace tavix {

// How strongly an image varies in each of four directions, summed over square cells. The directions are pairs of
// opposite neighbours of a pixel:
//   0  above and below                  2  left and right
//   1  above right and below left       3  above left and below right
// k ^ 2 is at right angles to k.
struct OrientationMaps {
  static constexpr int kCellSize = 5;  // pixels a side; cells at the right and bottom edges may hold fewer

  std::array<FloatImage, 4> Planes;
  FloatImage Strength;  // the variation in any direction, where strong edges all count alike

  // The areas in which one direction stands out, as rectangles in pixels of the image of width x height from which the
  // maps were made.
  std::vector<Rectangle> FindRegions(int width, int height) const;
};

}  // namespace tavix
