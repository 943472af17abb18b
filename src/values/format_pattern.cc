#include "values/format_pattern.h"

#include "base/exception.h"

namespace tavix {
namespace {

[[noreturn]] void Refuse() { throw FormatException("Format_InvalidString"); }

}  // namespace

std::vector<PatternPart> SplitPattern(std::u16string_view pattern, std::u16string_view letters, bool strict) {
  std::vector<PatternPart> parts;
  auto add_text = [&](char16_t character) {
    if (parts.empty() || parts.back().Letter != 0) parts.emplace_back();
    parts.back().Text += character;
  };
  for (size_t i = 0; i < pattern.size(); ++i) {
    char16_t c = pattern[i];
    if (letters.find(c) != letters.npos) {
      int count = 1;
      for (; i + 1 < pattern.size() && pattern[i + 1] == c; ++i) ++count;
      parts.push_back({c, count, {}});
    } else if (c == u'%') {
      if (++i == pattern.size() || letters.find(pattern[i]) == letters.npos) Refuse();
      parts.push_back({pattern[i], 1, {}});
    } else if (c == u'\'' || c == u'"') {
      for (++i; i < pattern.size() && pattern[i] != c; ++i) {
        if (pattern[i] == u'\\' && ++i == pattern.size()) break;
        add_text(pattern[i]);
      }
      if (i == pattern.size()) throw FormatException(std::string("Format_BadQuote, ") + static_cast<char>(c));
    } else if (c == u'\\') {
      if (++i == pattern.size()) Refuse();
      add_text(pattern[i]);
    } else {
      if (strict) Refuse();
      add_text(c);
    }
  }
  return parts;
}

}  // namespace tavix
