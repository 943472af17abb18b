#include "encoders/common/byte_string_converter.h"

namespace tavix {

std::u16string ByteStringConverter::ToByteString(std::u16string_view text) {
  std::u16string bytes;
  bytes.reserve(text.size());
  for (char16_t character : text) {
    if (character > 255) bytes += static_cast<char16_t>(character >> 8);
    bytes += static_cast<char16_t>(character & 255);
  }
  return bytes;
}

}  // namespace tavix
