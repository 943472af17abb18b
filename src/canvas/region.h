#pragma once

#include <cstdint>
#include <span>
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
  // Those of them that reach into the rows from `top` up to `bottom`.
  std::span<const Rectangle> RectanglesBetween(int top, int bottom) const;
  const Rectangle& GetBounds() const { return bounds_; }
  friend bool operator==(const Region& a, const Region& b) { return a.rectangles_ == b.rectangles_; }
  // False when either region is empty.
  bool Contains(const Region& other) const;

 private:
  explicit Region(std::vector<Rectangle> rectangles);

  std::vector<Rectangle> rectangles_;
  Rectangle bounds_;
};

}  // namespace tavix::canvas
