#include "graphics/drawing_region.h"

#include "base/exception.h"

namespace tavix {

namespace {

// Larger than every bitmap, small enough for sums of its edges.
constexpr Rectangle kEverything{-4194304, -4194304, 8388608, 8388608};

}  // namespace

DrawingRegion::DrawingRegion() : pixels_(kEverything) {
  outline_.AddRectangle({kEverything.X, kEverything.Y, kEverything.Width, kEverything.Height});
}

DrawingRegion::DrawingRegion(const DrawingPath& path) : pixels_(path, kEverything), outline_(path) {}

void DrawingRegion::Combine(const DrawingRegion& other, CombineMode mode) {
  // Where one area holds the other, the result is one of the two and stays as simple as that.
  const bool is_other = mode == CombineMode::Replace ||
                        (mode == CombineMode::Intersect && pixels_.Contains(other.pixels_)) ||
                        (mode == CombineMode::Union && other.pixels_.Contains(pixels_));
  const bool is_unchanged = (mode == CombineMode::Intersect && other.pixels_.Contains(pixels_)) ||
                            (mode == CombineMode::Union && pixels_.Contains(other.pixels_));
  if (is_other) {
    *this = other;
  } else if (!is_unchanged) {
    pixels_.Combine(other.pixels_, mode);
    is_complex_ = true;
  }
}

const DrawingPath& DrawingRegion::GetOutline() const {
  if (is_complex_) throw Exception("A region that was combined from several has no outline.");
  return outline_;
}

}  // namespace tavix
