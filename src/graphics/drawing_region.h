#pragma once

#include "canvas/region.h"
#include "graphics/drawing_path.h"

namespace tavix {

using canvas::CombineMode;

// An area to draw in. While it is that of one rectangle or path it keeps its outline and moves with the drawing
// transform; once areas were really combined only the pixels count.
class DrawingRegion {
 public:
  DrawingRegion();  // everything
  explicit DrawingRegion(const DrawingPath& path);

  void Combine(const DrawingRegion& other, CombineMode mode);

  const canvas::Region& Pixels() const { return pixels_; }
  bool IsComplex() const { return is_complex_; }
  // Throws Exception for a complex region.
  const DrawingPath& GetOutline() const;

 private:
  canvas::Region pixels_;
  DrawingPath outline_;
  bool is_complex_ = false;
};

}  // namespace tavix
