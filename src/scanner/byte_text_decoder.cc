#include "scanner/byte_text_decoder.h"

#include <algorithm>
#include <string_view>

#include "base/utf.h"

namespace tavix {

std::u16string DecodeByteText(const std::u16string& text) {
  if (std::any_of(text.begin(), text.end(), [](char16_t character) { return character > 0xFF; })) return text;
  const std::string bytes(text.begin(), text.end());
  const bool is_little_endian = bytes.starts_with("\xFF\xFE");
  if ((is_little_endian || bytes.starts_with("\xFE\xFF")) && bytes.size() % 2 == 0) {
    std::u16string wide;
    for (size_t i = 2; i < text.size(); i += 2) {
      wide += static_cast<char16_t>(is_little_endian ? text[i + 1] << 8 | text[i] : text[i] << 8 | text[i + 1]);
    }
    return wide;
  }
  if (!IsValidUtf8(bytes)) return text;
  const size_t mark_length = bytes.starts_with("\xEF\xBB\xBF") ? 3 : 0;
  return Utf8ToUtf16(std::string_view(bytes).substr(mark_length));
}

}  // namespace tavix
