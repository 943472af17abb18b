#pragma once

#include <array>
#include <string>

#include "imaging/vector2.h"

namespace tavix {

// A symbol that was read.
struct AztecSymbol {
  std::u16string Text;
  std::array<Vector2, 4> Corners;  // clockwise, from the one that is at the top left when the symbol is upright
};

}  // namespace tavix
