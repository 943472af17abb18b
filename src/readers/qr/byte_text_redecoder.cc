#include "readers/qr/byte_text_redecoder.h"

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "base/utf.h"

namespace tavix {
namespace {

// Also true when the last character is cut short, as long as there is a whole one.
bool IsMultiByteUtf8(std::string_view bytes) {
  bool has_continuation = false;
  size_t i = 0;
  while (i < bytes.size()) {
    const uint8_t lead = bytes[i++];
    if (lead < 0x80) continue;
    if (lead < 0xC2 || lead > 0xF4) return false;
    const int length = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    for (int k = 0; k < length && i < bytes.size(); ++k) {
      if ((bytes[i++] & 0xC0) != 0x80) return false;
      has_continuation = true;
    }
  }
  return has_continuation;
}

}  // namespace

std::u16string RedecodeByteText(const std::u16string& text) {
  if (std::any_of(text.begin(), text.end(), [](char16_t character) { return character > 0xFF; })) return text;
  const std::string bytes(text.begin(), text.end());
  if (bytes.starts_with("\xEF\xBB\xBF")) return Utf8ToUtf16(std::string_view(bytes).substr(3));
  const bool is_little_endian = bytes.starts_with("\xFF\xFE");
  if (is_little_endian || bytes.starts_with("\xFE\xFF")) {
    if (text.size() % 2 != 0) return text;
    std::u16string wide;
    for (size_t i = 2; i < text.size(); i += 2) {
      wide += static_cast<char16_t>(is_little_endian ? text[i + 1] << 8 | text[i] : text[i] << 8 | text[i + 1]);
    }
    return wide;
  }
  return IsMultiByteUtf8(bytes) ? Utf8ToUtf16(bytes) : text;
}

}  // namespace tavix
