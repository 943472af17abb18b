#pragma once

#include <cstdint>

#include "base/size.h"
#include "imaging/gray_image.h"
#include "imaging/projective_transform.h"

namespace tavix {

// Straightens symbols that the camera saw at an angle.
namespace PerspectiveSolver {

// The transform that takes each corner of `from` to the corner of `to` with the same index.
ProjectiveTransform Solve(const QuadrilateralF& from, const QuadrilateralF& to);

// A new image whose pixel (x, y) is read from `image` where `mapping` takes it: the pixel that the point falls on, or
// the mean of the four around it. Points outside `image` give `fill`.
GrayImage WarpNearest(const GrayImage& image, Size size, const ProjectiveTransform& mapping, uint8_t fill);
GrayImage WarpBilinear(const GrayImage& image, Size size, const ProjectiveTransform& mapping, uint8_t fill);

// The same with the corner pixels of the new image laid onto the corners of `quad`: top left, top right, bottom right,
// bottom left.
GrayImage WarpQuadNearest(const GrayImage& image, Size size, const QuadrilateralF& quad, uint8_t fill);
GrayImage WarpQuadBilinear(const GrayImage& image, Size size, const QuadrilateralF& quad, uint8_t fill);

}  // namespace PerspectiveSolver
}  // namespace tavix
