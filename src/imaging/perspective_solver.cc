#include "imaging/perspective_solver.h"

#include <algorithm>
#include <array>
#include <vector>

namespace tavix::PerspectiveSolver {
namespace {

// Calls read(x, y) for the mapped point of every new pixel that falls inside the image. Whole rows are mapped first, in
// single precision, because the compiler makes vectors of that.
template <typename Read>
GrayImage Warp(const GrayImage& image, Size size, const ProjectiveTransform& mapping, uint8_t fill, Read read) {
  GrayImage result(size.Width, size.Height, fill);
  // With the depth 1 at the first pixel: then a mapping that keeps distances has coefficients of exactly 1, and whole
  // coordinates stay whole.
  std::array<float, 9> matrix;
  std::transform(mapping.Matrix().begin(), mapping.Matrix().end(), matrix.begin(),
                 [&](double value) { return static_cast<float>(value / mapping.Matrix()[8]); });
  const auto [a, b, c, d, e, f, g, h, i] = matrix;
  std::vector<float> source_x(size.Width);
  std::vector<float> source_y(size.Width);
  for (int y = 0; y < size.Height; ++y) {
    float row = static_cast<float>(y);
    for (int x = 0; x < size.Width; ++x) {
      float column = static_cast<float>(x);
      float depth = g * column + h * row + i;
      source_x[x] = (a * column + b * row + c) / depth;
      source_y[x] = (d * column + e * row + f) / depth;
    }

    uint8_t* pixels = result.Row(y);
    for (int x = 0; x < size.Width; ++x) {
      float sx = source_x[x];
      float sy = source_y[x];
      // Above -1: coordinates are cut toward zero. False for what is not a number.
      bool is_inside = sx > -1 && sy > -1 && sx < image.Width && sy < image.Height;
      if (is_inside) pixels[x] = read(sx, sy);
    }
  }
  return result;
}

ProjectiveTransform FromImage(Size size, const QuadrilateralF& quad) {
  float right = size.Width - 1;
  float bottom = size.Height - 1;
  return Solve({{{0, 0}, {right, 0}, {right, bottom}, {0, bottom}}}, quad);
}

}  // namespace

ProjectiveTransform Solve(const QuadrilateralF& from, const QuadrilateralF& to) {
  return ProjectiveTransform::SquareToQuad(to).Times(ProjectiveTransform::SquareToQuad(from).Adjoint());
}

GrayImage WarpNearest(const GrayImage& image, Size size, const ProjectiveTransform& mapping, uint8_t fill) {
  return Warp(image, size, mapping, fill,
              [&](float x, float y) { return image.Row(static_cast<int>(y))[static_cast<int>(x)]; });
}

GrayImage WarpBilinear(const GrayImage& image, Size size, const ProjectiveTransform& mapping, uint8_t fill) {
  return Warp(image, size, mapping, fill, [&](float x, float y) {
    int left = static_cast<int>(x);
    int top = static_cast<int>(y);
    const uint8_t* upper = image.Row(top) + left;
    if (left == image.Width - 1 || top == image.Height - 1) return *upper;

    const uint8_t* lower = upper + image.Width;
    float fx = x - left;
    float fy = y - top;
    float above = upper[0] * (1 - fx) + upper[1] * fx;
    float below = lower[0] * (1 - fx) + lower[1] * fx;
    // Left of and above the first pixels the fractions are negative, and the sum may leave the range.
    return static_cast<uint8_t>(std::clamp(above * (1 - fy) + below * fy + 0.5f, 0.0f, 255.0f));
  });
}

GrayImage WarpQuadNearest(const GrayImage& image, Size size, const QuadrilateralF& quad, uint8_t fill) {
  return WarpNearest(image, size, FromImage(size, quad), fill);
}

GrayImage WarpQuadBilinear(const GrayImage& image, Size size, const QuadrilateralF& quad, uint8_t fill) {
  return WarpBilinear(image, size, FromImage(size, quad), fill);
}

}  // namespace tavix::PerspectiveSolver
