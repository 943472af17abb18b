#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace tavix {

// The modules of a symbol, one bit each: set is dark. All are clear at first.
class PackedBitMatrix {
 public:
  // Throws ArgumentOutOfRangeException for a negative side.
  PackedBitMatrix(int width, int height);

  int Width() const { return width_; }
  int Height() const { return height_; }

  // Throw ArgumentOutOfRangeException outside the matrix.
  bool Get(int x, int y) const { return bits_[Index(x, y)]; }
  void Set(int x, int y, bool value) { bits_[Index(x, y)] = value; }

  // How long equal modules follow each other in row y, from its first module on.
  std::vector<int32_t> GetRowRunLengths(int y) const;

  friend bool operator==(const PackedBitMatrix&, const PackedBitMatrix&) = default;

 private:
  size_t Index(int x, int y) const;

  int width_;
  int height_;
  std::vector<bool> bits_;
};

}  // namespace tavix
