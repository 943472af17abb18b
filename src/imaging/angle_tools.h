#pragma once

#include <array>
#include <span>

#include "base/point.h"
#include "imaging/gray_image.h"

namespace tavix {

// How strongly the gray changes in four directions, and what angle that makes.
namespace AngleTools {

// The change from a pixel to its neighbours above and below (angle 0), above left and below right (pi/4), left and
// right (pi/2), above right and below left (-pi/4). The edge maps number the two diagonals the other way round.
using DirectionSums = std::array<float, 4>;

// Adds the responses at every point that has all eight neighbours.
void SumDirectionDifferences(std::span<const Point> points, const GrayImage& image, DirectionSums& sums);

// The direction of the strongest response, drawn towards the stronger of its neighbours; -3/8 pi to 5/8 pi. NaN when
// the responses cancel out, so that there is no direction.
float EstimateAngle(DirectionSums responses);

// The angle of the same undirected line in [0, pi).
float NormalizeAngle(float angle);

}  // namespace AngleTools
}  // namespace tavix
