#include "encoders/linear/ean13_symbology.h"

#include "symbology/ean_patterns.h"

namespace tavix {
namespace {

// The check character of an old ISBN or an ISSN may be an X. EAN-13 has a check digit of its own.
std::u16string_view WithoutCheckX(std::u16string_view text) {
  if (text.ends_with(u'X') || text.ends_with(u'x')) text.remove_suffix(1);
  return text;
}

}  // namespace

std::string Ean13Symbology::Encode(const std::u16string& text) {
  const std::u16string number = ShowNumber(text, 12);
  return EncodeHalves(std::u16string_view(number).substr(1), kEan13Parity[number[0] - u'0']);
}

std::span<const EanUpcSymbology::DigitGroup> Ean13Symbology::DigitGroups() const {
  static constexpr DigitGroup kGroups[] = {{1, 6, 3, 42}, {7, 6, 50, 42}};
  return kGroups;
}

std::string IsbnSymbology::Encode(const std::u16string& text) {
  const std::u16string digits = TakeDigits(WithoutCheckX(text), {u"ISBN"});
  // Numbers of ten digits may begin with 978 or 979 as well: these are also countries.
  const bool has_prefix = digits.size() > 10 && (digits.starts_with(u"978") || digits.starts_with(u"979"));
  return Ean13Symbology::Encode(has_prefix ? digits : u"978" + digits);
}

std::string IssnSymbology::Encode(const std::u16string& text) {
  std::u16string digits = TakeDigits(WithoutCheckX(text), {u"ISSN"});
  if (digits.size() == 8) digits.pop_back();
  return Ean13Symbology::Encode(digits.starts_with(u"977") ? digits : u"977" + digits);
}

std::string IsmnSymbology::Encode(const std::u16string& text) {
  const std::u16string digits = TakeDigits(text, {u"ISMN", u"M"});
  return Ean13Symbology::Encode(digits.starts_with(u"9790") ? digits : u"9790" + digits);
}

}  // namespace tavix
