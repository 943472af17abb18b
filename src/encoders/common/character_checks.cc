#include "encoders/common/character_checks.h"

#include <algorithm>

#include "base/digits.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace CharacterChecks {

bool IsAllDigits(std::u16string_view text) { return !text.empty() && std::ranges::all_of(text, IsDigit); }

bool IsAlphanumericText(std::u16string_view text, bool strict) {
  return std::ranges::all_of(text, [strict](char16_t character) {
    return strict ? IsDigit(character) || (character >= u'A' && character <= u'Z')
                  : std::ranges::count(kQrAlphanumericCharacters, character) > 0;
  });
}

std::string ToBinaryDigits(int64_t value, size_t width) {
  std::string digits(width, '0');
  for (size_t i = width; i-- > 0; value >>= 1) digits[i] = value & 1 ? '1' : '0';
  return digits;
}

}  // namespace CharacterChecks
}  // namespace tavix
