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

  // The sets in which the digits are written carry a check value.
  auto digit = [&](size_t i) { return digits[i] - u'0'; };
  std::string_view parity =
      digits.size() == 2 ? kSupplement2Parity[(10 * digit(0) + digit(1)) % 4]
                         : kSupplement5Parity[(3 * (digit(0) + digit(2) + digit(4)) + 9 * (digit(1) + digit(3))) % 10];
  pattern = TextPatternHelper::WidthsToModules(kSupplementStartWidths);
  for (size_t i = 0; i < digits.size(); ++i) {
    if (i > 0) pattern += TextPatternHelper::WidthsToModules(kSupplementDelineatorWidths, false);
    pattern += TextPatternHelper::EanDigitModules(digit(i), parity[i]);
  }
  return pattern;
}

}  // namespace tavix
