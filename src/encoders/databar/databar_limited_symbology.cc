#include "encoders/databar/databar_limited_symbology.h"

#include <cstdint>

#include "base/utf.h"
#include "encoders/common/text_pattern_helper.h"
#include "symbology/databar_groups.h"

namespace tavix {

std::string DatabarLimitedSymbology::Encode(const std::u16string& text) {
  const std::u16string digits = ValidateData(text);
  if (digits[0] > u'1') {
    throw InvalidData("only article numbers that begin with 0 or 1 can be drawn, not " + Utf16ToUtf8(digits));
  }
  ShowNumber(digits);

  const int64_t number = std::stoll(Utf16ToUtf8(digits));
  const std::string left = DatabarCharacterWidths(kDatabarLimited, static_cast<int>(number / kDatabarLimitedValues));
  const std::string right = DatabarCharacterWidths(kDatabarLimited, static_cast<int>(number % kDatabarLimitedValues));
  const std::string check(DatabarLimitedCheckWidths(left + right));
  // Five blank modules belong to the symbol.
  return TextPatternHelper::WidthsToModules("11" + left + check + right + "115", /*bar_first=*/false);
}

}  // namespace tavix
