#pragma once

#include "canvas/drawing_matrix.h"

namespace tavix {

// Whatever knows how the coordinates of the record being played come onto the picture.
class TransformSource {
 public:
  virtual ~TransformSource() = default;

  // From the record's coordinates to the picture's. Valid until the source changes.
  virtual const DrawingMatrix& GetTransform() const = 0;
};

}  // namespace tavix
