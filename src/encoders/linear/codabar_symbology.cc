#include "encoders/linear/codabar_symbology.h"

#include "base/digits.h"
#include "base/utf.h"
#include "encoders/common/text_pattern_helper.h"
#include "encoders/linear/spaced_characters.h"
#include "symbology/codabar_patterns.h"

namespace tavix {

std::string CodabarSymbology::Encode(const std::u16string& text) {
  const char16_t start = GetLetter("CodabarStartChar", Context().CodabarStartChar);
  const char16_t stop = GetLetter("CodabarStopChar", Context().CodabarStopChar);

  // The letters may be typed as well; then they are those of the settings.
  std::u16string data = TextPatternHelper::ToCapitals(text);
  if (data.size() > 2 && data.front() == start && data.back() == stop) data = data.substr(1, data.size() - 2);
  if (!data.empty() && (IsAsciiLetter(data.front()) || IsAsciiLetter(data.back()))) {
    throw InvalidData("the letters at the ends are CodabarStartChar and CodabarStopChar, " +
                      std::string{static_cast<char>(start)} + " and " + static_cast<char>(stop) + ", not those of '" +
                      Utf16ToUtf8(text) + "'");
  }
  data = RequireCharacters(std::move(data), kCodabarCharacters.substr(0, kCodabarCharacters.find(u'A')));

  const std::u16string characters = start + data + stop;
  SetText(Context().ShowStartCharAndStopChar ? characters : data);
  return ToSpacedCharacters(characters, kCodabarCharacters, kCodabarWidths);
}

char16_t CodabarSymbology::GetLetter(const char* setting, CodabarChar value) const {
  const char16_t letter = static_cast<char16_t>(value);
  const std::u16string capital = TextPatternHelper::ToCapitals({&letter, 1});
  if (capital[0] < u'A' || capital[0] > u'D') {
    throw InvalidData(std::string(setting) + " must be a letter from A to D, 65 to 68, not " +
                      std::to_string(static_cast<int>(value)));
  }
  return capital[0];
}

}  // namespace tavix
