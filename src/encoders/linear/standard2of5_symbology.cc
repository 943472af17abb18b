#include "encoders/linear/standard2of5_symbology.h"

#include "encoders/common/text_pattern_helper.h"
#include "symbology/check_digits.h"

namespace tavix {

std::string Standard2of5Symbology::Encode(const std::u16string& text) {
  std::u16string digits = TakeDigits(text);
  SetText(digits);
  if (HasCheckDigit()) digits += TwoOfFiveCheckDigit(digits);

  std::string pattern = TextPatternHelper::WideNarrowToElements(Guards().Start);
  for (char16_t digit : digits) pattern += DigitElements(digit - u'0');
  return pattern + TextPatternHelper::WideNarrowToElements(Guards().Stop);
}

std::string Standard2of5Symbology::DigitElements(int digit) const {
  std::string elements;
  for (char width : kTwoOfFiveDigitWidths[digit]) elements += width == '1' ? "10" : "20";
  return elements;
}

}  // namespace tavix
