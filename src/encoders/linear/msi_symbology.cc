#include "encoders/linear/msi_symbology.h"

#include "encoders/common/text_pattern_helper.h"
#include "symbology/check_digits.h"
#include "symbology/msi_patterns.h"

namespace tavix {

std::string MsiSymbology::Encode(const std::u16string& text) {
  std::u16string digits = TakeDigits(text);
  SetText(digits);
  if (UseChecksum() == CheckSumMode::Always) digits += MsiCheckDigit(digits);

  std::string pattern = TextPatternHelper::WidthsToModules(kMsiStartWidths);
  for (char16_t digit : digits) pattern += TextPatternHelper::WidthsToModules(kMsiDigitWidths[digit - u'0']);
  return pattern + TextPatternHelper::WidthsToModules(kMsiStopWidths);
}

}  // namespace tavix
