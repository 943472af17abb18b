#include "base/string_helper.h"

#include <algorithm>

#include "base/utf.h"
#include "base/white_space.h"

namespace tavix::StringHelper {

std::u16string Join(std::span<const std::u16string> texts, std::u16string_view separator, bool trim) {
  std::u16string joined;
  bool is_first = true;
  for (std::u16string_view text : texts) {
    if (trim) text = Trim(text);
    if (trim && text.empty()) continue;
    if (!is_first) joined += separator;
    joined += text;
    is_first = false;
  }
  return joined;
}

std::vector<std::u16string> Split(std::u16string_view text, std::u16string_view separator) {
  std::vector<std::u16string> parts;
  while (!text.empty()) {
    const size_t end = separator.empty() ? text.size() : std::min(text.find(separator), text.size());
    if (end > 0) parts.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + separator.size(), text.size()));
  }
  return parts;
}

std::u16string Reverse(std::u16string_view text) {
  std::u16string reversed(text.size(), u'\0');
  for (size_t i = 0; i < text.size();) {
    const size_t start = i;
    NextCodePoint(text, i);  // the two halves of a character keep their order
    std::copy(text.begin() + start, text.begin() + i, reversed.end() - i);
  }
  return reversed;
}

}  // namespace tavix::StringHelper
