#include "base/utf.h"

namespace tavix {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

bool IsHighSurrogate(char16_t c) { return c >= 0xD800 && c <= 0xDBFF; }
bool IsLowSurrogate(char16_t c) { return c >= 0xDC00 && c <= 0xDFFF; }

// Decodes one character of UTF-8. On a fault returns false and leaves `index` behind the longest beginning of a valid
// character, so that one fault becomes one replacement character.
bool DecodeUtf8(std::string_view bytes, size_t& index, char32_t& code_point) {
  uint8_t first = bytes[index++];
  if (first < 0x80) {
    code_point = first;
    return true;
  }
  int following = first >= 0xC2 && first <= 0xDF   ? 1
                  : (first & 0xF0) == 0xE0         ? 2
                  : first >= 0xF0 && first <= 0xF4 ? 3
                                                   : 0;
  if (following == 0) return false;

  // The second byte's range excludes overlong forms, surrogates and code points above U+10FFFF.
  uint8_t low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
  uint8_t high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
  code_point = first & (0x3F >> following);
  for (; following > 0; --following) {
    if (index == bytes.size()) return false;
    uint8_t next = bytes[index];
    if (next < low || next > high) return false;
    code_point = code_point << 6 | (next & 0x3F);
    ++index;
    low = 0x80;
    high = 0xBF;
  }
  return true;
}

}  // namespace

std::u16string Utf8ToUtf16(std::string_view text) {
  std::u16string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    char32_t code_point;
    AppendCodePoint(result, DecodeUtf8(text, i, code_point) ? code_point : kReplacement);
  }
  return result;
}

bool IsValidUtf8(std::string_view bytes) {
  for (size_t i = 0; i < bytes.size();) {
    char32_t code_point;
    if (!DecodeUtf8(bytes, i, code_point)) return false;
  }
  return true;
}

std::string Utf16ToUtf8(std::u16string_view text) {
  std::string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    char32_t c = NextCodePoint(text, i);
    if (c >= 0xD800 && c <= 0xDFFF) c = kReplacement;
    if (c < 0x80) {
      result += static_cast<char>(c);
    } else if (c < 0x800) {
      result += static_cast<char>(0xC0 | c >> 6);
      result += static_cast<char>(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
      result += static_cast<char>(0xE0 | c >> 12);
      result += static_cast<char>(0x80 | (c >> 6 & 0x3F));
      result += static_cast<char>(0x80 | (c & 0x3F));
    } else {
      result += static_cast<char>(0xF0 | c >> 18);
      result += static_cast<char>(0x80 | (c >> 12 & 0x3F));
      result += static_cast<char>(0x80 | (c >> 6 & 0x3F));
      result += static_cast<char>(0x80 | (c & 0x3F));
    }
  }
  return result;
}

char32_t NextCodePoint(std::u16string_view text, size_t& index) {
  char16_t first = text[index++];
  if (!IsHighSurrogate(first) || index == text.size() || !IsLowSurrogate(text[index])) return first;
  return 0x10000 + ((char32_t(first) - 0xD800) << 10) + (char32_t(text[index++]) - 0xDC00);
}

void AppendCodePoint(std::u16string& text, char32_t code_point) {
  if (code_point < 0x10000) {
    text += static_cast<char16_t>(code_point);
  } else {
    text += static_cast<char16_t>(0xD800 + ((code_point - 0x10000) >> 10));
    text += static_cast<char16_t>(0xDC00 + ((code_point - 0x10000) & 0x3FF));
  }
}

std::u16string Latin1ToUtf16(std::string_view bytes) {
  std::u16string result;
  result.reserve(bytes.size());
  for (char byte : bytes) result += static_cast<uint8_t>(byte);
  return result;
}

}  // namespace tavix
