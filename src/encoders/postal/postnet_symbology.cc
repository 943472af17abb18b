#include "encoders/postal/postnet_symbology.h"

#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "symbology/postnet_patterns.h"

namespace tavix {
namespace {

// Bars of 0.015 to 0.025 inches, 20 to 24 to the inch; tall ones 0.125, short ones 0.05 inches high.
constexpr PostalSizes kSizes = {{0.529f, 0.577f, 0.635f}, {2.92f, 3.175f, 3.43f}, 0.6f};

}  // namespace

PostnetSymbology::PostnetSymbology(GeneratorContext context) : PostalSymbology(std::move(context), kSizes) {}

std::string PostnetSymbology::Encode(const std::u16string& text) { return EncodeDigits(text, 11, 'F', 'D'); }

std::string PostnetSymbology::EncodeDigits(const std::u16string& text, size_t max_digits, char one, char zero) {
  std::u16string digits = CharacterChecks::DigitsOnly(text).substr(0, max_digits);
  if (digits.empty()) throw InvalidData("there is no digit in '" + Utf16ToUtf8(text) + "'");
  SetText(digits);

  int sum = 0;
  for (char16_t digit : digits) sum += digit - u'0';
  digits += static_cast<char16_t>(u'0' + (10 - sum % 10) % 10);

  std::string bars = "F";
  for (char16_t digit : digits) {
    for (char bar : kPostnetDigitBars[digit - u'0']) bars += bar == '1' ? one : zero;
  }
  return ToPattern(bars + 'F');
}

}  // namespace tavix
