#pragma once

#include <cstdint>
#include <vector>

#include "base/rectangle.h"
#include "canvas/drawing_matrix.h"
#include "canvas/path.h"

namespace tavix::canvas {

// How a new area joins the one that is there. Exclude takes the new one away, Complement leaves only what the new one
// has more.
enum class CombineMode : int32_t { Replace = 0, Intersect = 1, Union = 2, Xor = 3, Exclude = 4, Complement = 5 };

// A set of pixels.
class Region {
 public:
  Region() = default;  // empty
  explicit Region(const Rectangle& rectangle);
  // The pixels of `limits` whose centres lie inside the path, which goes through the matrix; none when a point of it is
  // not finite.
  Region(const Path& path, const Rectangle& limits, const DrawingMatrix& matrix = {});

  void Combine(const Region& other, CombineMode mode);

  // The pixels as rectangles that do not overlap, sorted by row, then by column.
  const std::vector<Rectangle>& Rectangles() const { return rectangles_; }
  Rectangle GetBounds() const;
  // False when either region is empty.
  bool Contains(const Region& other) const;

 private:
  std::vector<Rectangle> rectangles_;
};

}  // namespace tavix::canvas
