#include "encoders/linear/code93_symbology.h"

#include "encoders/common/text_pattern_helper.h"
#include "symbology/check_digits.h"
#include "symbology/code39_patterns.h"
#include "symbology/code93_patterns.h"

namespace tavix {

std::string Code93Symbology::Encode(const std::u16string& text) {
  std::u16string values;
  for (char16_t character : RequireCharacters(TextPatternHelper::ToCapitals(text), kCode39Characters)) {
    values += static_cast<char16_t>(kCode39Characters.find(character));
  }
  return ToPattern(std::move(values));
}

std::string Code93Symbology::ToPattern(std::u16string values) {
  constexpr char kTerminationBar = '1';
  values += Code93CheckDigit(values);
  const std::string start_stop = TextPatternHelper::WidthsToModules(kCode93StartStopWidths);
  std::string pattern = start_stop;
  for (char16_t value : values) pattern += TextPatternHelper::WidthsToModules(kCode93Widths[value]);
  return pattern + start_stop + kTerminationBar;
}

}  // namespace tavix
