#pragma once

#include <unicode/uniset.h>

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>

namespace tavix {

class TextInfo;

// The characters that one place of a pattern accepts. Most texts are ASCII, which one look at a bit answers.
class RegexCharSet {
 public:
  explicit RegexCharSet(const icu::UnicodeSet& set);

  bool Contains(char32_t c) const {
    if (c < 128) return ascii_[c / 64] >> (c % 64) & 1;
    return has_all_others_ || (others_ && others_->contains(static_cast<UChar32>(c)));
  }
  bool ContainsAllBeyondAscii() const { return has_all_others_; }
  bool ContainsBeyondAscii() const { return has_all_others_ || others_; }

 private:
  std::array<uint64_t, 2> ascii_{};
  bool has_all_others_;
  std::shared_ptr<const icu::UnicodeSet>
      others_;  // none when no character or every one beyond ASCII belongs to the set
};

// What \w, \d, \s and \p{name} stand for. A property is a general category such as "Lu" or, behind "Is", a block;
// ArgumentException for any other.
const icu::UnicodeSet& WordCharacters();
const icu::UnicodeSet& DecimalDigits();
const icu::UnicodeSet& SpaceCharacters();
icu::UnicodeSet CharactersWithProperty(std::u16string_view name);

// Adds what differs from the characters of the set in letter case alone.
void AddOtherCases(icu::UnicodeSet& set, const TextInfo& culture);

}  // namespace tavix
