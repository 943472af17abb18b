#include "base/exception.h"

#include <algorithm>
#include <utility>

namespace tavix {
namespace {

constexpr size_t kMaxLength = 400;

bool IsInsideCharacter(char byte) { return (byte & 0xC0) == 0x80; }

std::string ToReadable(std::string message) {
  // A zero byte would end the text that callers get.
  std::replace(message.begin(), message.end(), '\0', '?');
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
