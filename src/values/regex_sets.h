#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "values/regex_char_set.h"
#include "values/regex_pattern_text.h"

namespace tavix {

class TextInfo;

// The sets of characters in a pattern, by their numbers. What is written the same way is made only once: some sets take
// their time.
class RegexSets {
 public:
  // Without `makes_sets` they are only passed over, and all have the number 0.
  RegexSets(const TextInfo& culture, bool makes_sets) : culture_(culture), makes_sets_(makes_sets) {}

  // Passes [a-z], \w, \d, \s, \p{name} or the opposite of one; none when something else comes next.
  std::optional<int32_t> Read(PatternText& text, int32_t options);

  // What the dot accepts, and \w.
  int32_t AnyCharacter(int32_t options);
  int32_t WordCharacters(int32_t options);

  std::vector<RegexCharSet> Take() { return std::move(sets_); }

 private:
  // Of the set that is written this way; `make` is called when it is new.
  int32_t Number(std::u16string_view text, int32_t options, const std::function<icu::UnicodeSet()>& make);

  const TextInfo& culture_;
  bool makes_sets_;
  std::vector<RegexCharSet> sets_;
  std::map<std::pair<std::u16string_view, int32_t>, int32_t> numbers_;  // by text and options
  int32_t size_ = 0;
};

}  // namespace tavix
