#include "encoders/common/supplement_encoder.h"

#include <algorithm>

#include "base/digits.h"
#include "base/exception.h"
#include "base/utf.h"
#include "encoders/common/text_pattern_helper.h"
#include "symbology/ean_patterns.h"

namespace tavix {

std::u16string SupplementEncoder::Normalize(std::u16string_view text) {
  if (text.size() == 1) return std::u16string(text) + u'0';
  return std::u16string(text.substr(0, text.size() < 5 ? 2 : 5));
}

std::string SupplementEncoder::Encode(std::u16string_view digits) {
  std::string pattern;
  if (digits.empty()) return pattern;
  if (!std::all_of(digits.begin(), digits.end(), IsDigit)) {
    throw BarcodeException("SupData may hold digits only: '" + Utf16ToUtf8(digits) + "'.");
  }

  const std::string_view parity = SupplementParity(digits);
  pattern = TextPatternHelper::WidthsToModules(kSupplementStartWidths);
  for (size_t i = 0; i < digits.size(); ++i) {
    if (i > 0) pattern += TextPatternHelper::WidthsToModules(kSupplementDelineatorWidths, false);
    pattern += TextPatternHelper::EanDigitModules(digits[i] - u'0', parity[i]);
  }
  return pattern;
}

}  // namespace tavix
