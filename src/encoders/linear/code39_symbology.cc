#include "encoders/linear/code39_symbology.h"

#include "encoders/common/text_pattern_helper.h"
#include "encoders/linear/spaced_characters.h"
#include "symbology/check_digits.h"
#include "symbology/code39_patterns.h"

namespace tavix {

std::string Code39Symbology::Encode(const std::u16string& text) {
  return ToCheckedPattern(RequireCharacters(TextPatternHelper::ToCapitals(text), kCode39Characters));
}

std::string Code39Symbology::ToPattern(std::u16string_view characters) {
  const std::string start_stop = ToSpacedCharacter(kCode39StartStopWidths);
  return start_stop + ToSpacedCharacters(characters, kCode39Characters, kCode39Widths) + start_stop;
}

std::string Code39Symbology::ToCheckedPattern(std::u16string characters) const {
  if (UseChecksum() == CheckSumMode::Always) characters += Code39CheckDigit(characters);
  return ToPattern(characters);
}

}  // namespace tavix
