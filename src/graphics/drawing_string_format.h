#pragma once

#include <cstdint>

namespace tavix {

enum class StringAlignment : int32_t { Near = 0, Center = 1, Far = 2 };

// How a text lies in its layout rectangle, which never cuts it. A plain value.
struct DrawingStringFormat {
  StringAlignment Alignment = StringAlignment::Near;      // horizontal
  StringAlignment LineAlignment = StringAlignment::Near;  // vertical
  // Spaces before and behind a text count to its width.
  bool MeasuresOuterSpaces = false;
};

}  // namespace tavix
