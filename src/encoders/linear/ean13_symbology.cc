#include "encoders/linear/ean13_symbology.h"

#include "encoders/common/character_checks.h"
#include "symbology/ean_patterns.h"

namespace tavix {

std::string Ean13Symbology::Encode(const std::u16string& text) {
  const std::u16string number = ShowNumber(text, 12);
  return EncodeHalves(std::u16string_view(number).substr(1), kEan13Parity[number[0] - u'0']);
}

std::span<const EanUpcSymbology::DigitGroup> Ean13Symbology::DigitGroups() const {
  static constexpr DigitGroup kGroups[] = {{1, 6, 3, 42}, {7, 6, 50, 42}};
  return kGroups;
}

std::string IsbnSymbology::Encode(const std::u16string& text) {
  const std::u16string digits = CharacterChecks::DigitsOnly(text);
  const bool has_prefix = digits.starts_with(u"978") || digits.starts_with(u"979");
  return Ean13Symbology::Encode(has_prefix ? digits : u"978" + digits);
}

std::string IssnSymbology::Encode(const std::u16string& text) {
  std::u16string digits = CharacterChecks::DigitsOnly(text);
  if (digits.size() == 8) digits.pop_back();
  return Ean13Symbology::Encode(digits.starts_with(u"977") ? digits : u"977" + digits);
}

std::string IsmnSymbology::Encode(const std::u16string& text) {
  const std::u16string digits = CharacterChecks::DigitsOnly(text);
  return Ean13Symbology::Encode(digits.starts_with(u"9790") ? digits : u"9790" + digits);
}

}  // namespace tavix
