#include "encoders/linear/codabar_symbology.h"

#include "encoders/common/text_pattern_helper.h"
#include "encoders/linear/spaced_characters.h"
#include "symbology/codabar_patterns.h"

namespace tavix {

namespace {

// A letter, or the digits of a setting that is none.
std::u16string ToText(CodabarChar setting) {
  if (setting >= CodabarChar::A && setting <= CodabarChar::D) return {static_cast<char16_t>(setting)};
  const std::string digits = std::to_string(static_cast<int16_t>(setting));
  return {digits.begin(), digits.end()};
}

}  // namespace

std::string CodabarSymbology::Encode(const std::u16string& text) {
  const std::u16string data =
      TextPatternHelper::FilterCharacters(text, kCodabarCharacters.substr(0, kCodabarCharacters.find(u'A')));
  const std::u16string characters = ToText(Context().CodabarStartChar) + data + ToText(Context().CodabarStopChar);
  SetText(Context().ShowStartCharAndStopChar ? characters : data);
  return ToSpacedCharacters(characters, kCodabarCharacters, kCodabarWidths);
}

}  // namespace tavix
