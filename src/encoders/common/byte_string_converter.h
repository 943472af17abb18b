#pragma once

#include <string>
#include <string_view>

namespace tavix {

// Texts for symbologies that hold bytes.
struct ByteStringConverter {
  // Each character above 255 becomes two: its high byte, then its low byte.
  static std::u16string ToByteString(std::u16string_view text);
};

}  // namespace tavix
