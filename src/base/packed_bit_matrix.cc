#include "base/packed_bit_matrix.h"

#include <string>

#include "base/exception.h"

namespace tavix {

PackedBitMatrix::PackedBitMatrix(int width, int height) : width_(width), height_(height) {
  if (width < 0 || height < 0) {
    throw ArgumentOutOfRangeException("A matrix of " + std::to_string(width) + " x " + std::to_string(height) +
                                      " modules is not possible.");
  }
  bits_.resize(static_cast<size_t>(width) * height);
}

std::vector<int32_t> PackedBitMatrix::GetRowRunLengths(int y) const {
  std::vector<int32_t> runs;
  for (int x = 0; x < width_; ++x) {
    if (x == 0 || Get(x, y) != Get(x - 1, y)) runs.push_back(0);
    ++runs.back();
  }
  return runs;
}

size_t PackedBitMatrix::Index(int x, int y) const {
  if (x < 0 || x >= width_ || y < 0 || y >= height_) {
    throw ArgumentOutOfRangeException("The module (" + std::to_string(x) + ", " + std::to_string(y) +
                                      ") lies outside a matrix of " + std::to_string(width_) + " x " +
                                      std::to_string(height_) + ".");
  }
  return static_cast<size_t>(y) * width_ + x;
}

}  // namespace tavix
