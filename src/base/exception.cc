#include "base/exception.h"

#include <algorithm>
#include <cstdio>
#include <string_view>
#include <utility>

#include "base/utf.h"

namespace tavix {
namespace {

constexpr size_t kMaxLength = 400;

bool IsInsideCharacter(char byte) { return (byte & 0xC0) == 0x80; }

// Messages quote paths, which may be of any bytes: those that are no UTF-8 stand as \xNN.
std::string SpellOddBytes(std::string_view text) {
  std::string spelled;
  while (!text.empty()) {
    size_t length = 1;
    while (length < 4 && length < text.size() && !IsValidUtf8(text.substr(0, length))) ++length;
    if (IsValidUtf8(text.substr(0, length))) {
      spelled += text.substr(0, length);
    } else {
      char code[5];
      std::snprintf(code, sizeof code, "\\x%02X", static_cast<unsigned char>(text[0]));
      spelled += code;
      length = 1;
    }
    text.remove_prefix(length);
  }
  return spelled;
}

std::string ToReadable(std::string message) {
  // A zero byte would end the text that callers get.
  std::replace(message.begin(), message.end(), '\0', '?');
  if (!IsValidUtf8(message)) message = SpellOddBytes(message);
  if (message.size() <= kMaxLength) return message;
  size_t head = kMaxLength / 2;
  size_t tail = message.size() - kMaxLength / 2;
  while (IsInsideCharacter(message[head])) --head;
  while (IsInsideCharacter(message[tail])) ++tail;
  return message.substr(0, head) + " ... " + message.substr(tail);
}

}  // namespace

Exception::Exception(std::string message) : message_(ToReadable(std::move(message))) {}

}  // namespace tavix
