#include "encoders/linear/vin_symbology.h"

#include <unicode/uchar.h>

#include <utility>

#include "encoders/common/text_pattern_helper.h"
#include "symbology/check_digits.h"

namespace tavix {

std::string VinSymbology::Encode(const std::u16string& text) {
  constexpr size_t kLength = 17;
  constexpr size_t kCheckPlace = 8;
  std::u16string number = TextPatternHelper::ToCapitals(text);
  std::erase_if(number, u_isUWhiteSpace);
  number = RequireCharacters(std::move(number), TextPatternHelper::kVinCharacterSet);
  const bool is_complete = number.size() >= kLength;
  number.resize(kLength, u'0');
  if (!is_complete) number.replace(kCheckPlace, 1, VinCheckDigit(number));
  SetText(number);
  return ToPattern(number);
}

}  // namespace tavix
