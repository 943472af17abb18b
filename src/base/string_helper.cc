#include "base/string_helper.h"

#include <unicode/uchar.h>

namespace tavix::StringHelper {
namespace {

std::u16string_view Trim(std::u16string_view text) {
  while (!text.empty() && u_isUWhiteSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && u_isUWhiteSpace(text.back())) text.remove_suffix(1);
  return text;
}

}  // namespace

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
    size_t end = separator.empty() ? std::u16string_view::npos : text.find(separator);
    if (end != 0) parts.emplace_back(text.substr(0, end));
    if (end == std::u16string_view::npos) break;
    text.remove_prefix(end + separator.size());
  }
  return parts;
}

std::u16string Reverse(std::u16string_view text) { return {text.rbegin(), text.rend()}; }

}  // namespace tavix::StringHelper
