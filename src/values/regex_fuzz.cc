#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "base/exception.h"
#include "base/utf.h"
#include "values/regex.h"
#include "values/regex_parser.h"

namespace {

using tavix::Regex;

constexpr tavix::TimeSpan kTimeout{20 * tavix::TimeSpan::TicksPerMillisecond};

// Where the first matches lie with all their groups; nothing for what is no pattern, and for a search that was given
// up.
std::optional<std::u16string> Find(const std::u16string& pattern, int32_t options, const std::u16string& text) {
  try {
    const auto regex = Regex::Create(pattern, options, kTimeout);
    std::u16string found;
    auto match = regex->FindMatch(text);
    for (int i = 0; i < 20 && match->Success(); ++i, match = match->NextMatch()) {
      for (int32_t group = 0; group < regex->Groups().Count(); ++group) {
        const tavix::MatchGroup held = match->GroupAt(group);
        found += {static_cast<char16_t>(held.Success), static_cast<char16_t>(held.Index)};
        found += held.Value;
      }
    }
    regex->Replace(text, pattern, 20);
    regex->Split(text, 20);
    return found;
  } catch (const tavix::Exception&) {
    return {};
  }
}

}  // namespace

// Two bytes of options, a pattern, a line feed, and a text. Both matchers must find the same.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 3) return 0;
  const int32_t options = (data[0] | data[1] << 8) & (tavix::RegexOptions::End - 1);
  const std::string bytes(reinterpret_cast<const char*>(data) + 2, size - 2);
  const size_t pattern_end = std::min(bytes.find('\n'), bytes.size());
  const std::u16string pattern = tavix::Utf8ToUtf16(bytes.substr(0, pattern_end));
  const std::u16string text = tavix::Utf8ToUtf16(bytes.substr(std::min(pattern_end + 1, bytes.size())));
  const auto found = Find(pattern, options & ~tavix::RegexOptions::NonBacktracking, text);
  const auto found_at_once = Find(pattern, options | tavix::RegexOptions::NonBacktracking, text);
  if (found && found_at_once && found != found_at_once) std::abort();
  try {
    tavix::UnescapeRegex(pattern);
  } catch (const tavix::Exception&) {
  }
  return 0;
}
