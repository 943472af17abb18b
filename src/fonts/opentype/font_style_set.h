#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "fonts/opentype/font_face.h"

namespace tavix {

// The faces of one family, one a style.
class FontStyleSet {
 public:
  explicit FontStyleSet(std::vector<std::shared_ptr<const FontFace>> faces) : faces_(std::move(faces)) {}

  // The face that comes closest: first the lines under and through the letters go, then italic, then bold. Any face
  // is better than none: null only when the family is empty.
  std::shared_ptr<const FontFace> FindFace(int32_t style) const;

 private:
  std::vector<std::shared_ptr<const FontFace>> faces_;
};

}  // namespace tavix
