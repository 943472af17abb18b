#include "symbology/check_digits.h"

#include <array>
#include <cstdint>

#include "base/digits.h"
#include "base/exception.h"
#include "base/utf.h"
#include "symbology/code11_patterns.h"
#include "symbology/code39_patterns.h"
#include "symbology/royal_mail_patterns.h"

namespace tavix {
namespace {

bool IsBlank(std::u16string_view text) { return text.find_first_not_of(u' ') == text.npos; }

// The value of a character: its place in `characters`.
int64_t ValueOf(char16_t character, std::u16string_view characters) {
  const size_t value = characters.find(character);
  if (value == characters.npos) {
    throw FormatException("No check digit: '" + Utf16ToUtf8({&character, 1}) + "' is none of " +
                          Utf16ToUtf8(characters));
  }
  return static_cast<int64_t>(value);
}

int64_t DigitValue(char16_t digit) { return ValueOf(digit, u"0123456789"); }

std::u16string Digit(int64_t value) { return std::u16string(1, static_cast<char16_t>(u'0' + value)); }

// The digit that makes a sum a multiple of 10.
std::u16string Modulo10Complement(int64_t sum) { return Digit((10 - sum % 10) % 10); }

// For products up to 18.
int64_t DigitSum(int64_t number) { return number / 10 + number % 10; }

// The sum of value(character) * weight, where the weights run from 1 to `cycle` and start again, the last character
// having weight 1.
template <class Value>
int64_t CyclicSum(std::u16string_view text, int cycle, Value value) {
  int64_t sum = 0;
  int64_t weight = 0;
  for (size_t i = text.size(); i-- > 0;) {
    weight = weight % cycle + 1;
    sum += weight * value(text[i]);
  }
  return sum;
}

int64_t SymbolValue(char16_t value) { return value; }

}  // namespace

std::u16string Gs1Mod10CheckDigit(std::u16string_view digits) {
  if (IsBlank(digits)) return {};
  int64_t sum = 0;
  int64_t weight = 3;
  for (size_t i = digits.size(); i-- > 0; weight = 4 - weight) sum += weight * DigitValue(digits[i]);
  return Modulo10Complement(sum);
}

std::u16string DeutschePostCheckDigit(std::u16string_view digits) {
  if (IsBlank(digits)) return {};
  int64_t sum = 0;
  for (size_t i = 0; i < digits.size(); ++i) sum += (i % 2 == 0 ? 4 : 9) * DigitValue(digits[i]);
  return Modulo10Complement(sum);
}

std::u16string OpcCheckDigit(std::u16string_view digits) {
  if (IsBlank(digits)) return {};
  int64_t sum = 0;
  for (size_t i = 0; i < digits.size(); ++i) sum += DigitSum((i % 2 == 0 ? 2 : 1) * DigitValue(digits[i]));
  return Modulo10Complement(sum);
}

std::u16string MsiCheckDigit(std::u16string_view digits) {
  if (IsBlank(digits)) return {};
  int64_t sum = 0;
  int64_t weight = 2;
  for (size_t i = digits.size(); i-- > 0; weight = 3 - weight) sum += DigitSum(weight * DigitValue(digits[i]));
  return Modulo10Complement(sum);
}

std::u16string PznCheckDigit(std::u16string_view digits) {
  if (IsBlank(digits)) return {};
  int64_t sum = 0;
  int64_t weight = digits.size() == 7 ? 1 : 2;
  for (char16_t digit : digits) sum += weight++ * DigitValue(digit);
  return sum % 11 == 10 ? u"10" : Digit(sum % 11);
}

std::u16string SwissPostParcelCheckDigit(std::u16string_view digits) {
  if (IsBlank(digits)) return {};
  constexpr std::array<int, 8> kWeights = {8, 6, 4, 2, 3, 5, 9, 7};
  if (digits.size() < kWeights.size()) {
    throw FormatException("A parcel number has eight digits, this one has fewer: " + Utf16ToUtf8(digits));
  }
  int64_t sum = 0;
  for (size_t i = 0; i < kWeights.size(); ++i) sum += kWeights[i] * DigitValue(digits[i]);
  const int64_t rest = sum % 11;
  return Digit(rest == 0 ? 5 : rest == 1 ? 0 : 11 - rest);
}

std::u16string VinCheckDigit(std::u16string_view text) {
  // The check digit itself stands where the weight is 0.
  constexpr std::array<int, 17> kWeights = {8, 7, 6, 5, 4, 3, 2, 10, 0, 9, 8, 7, 6, 5, 4, 3, 2};
  constexpr std::string_view kLetterValues = "12345678012345070923456789";
  if (text.size() != kWeights.size()) return {};
  int64_t sum = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t character = text[i];
    if (IsDigit(character)) sum += kWeights[i] * (character - u'0');
    if (character >= u'A' && character <= u'Z') sum += kWeights[i] * (kLetterValues[character - u'A'] - '0');
  }
  return sum % 11 == 10 ? u"X" : Digit(sum % 11);
}

std::u16string Code11CheckDigit(std::u16string_view text) {
  if (IsBlank(text)) return {};
  const auto value = [](char16_t character) { return ValueOf(character, kCode11Characters); };
  std::u16string check(1, kCode11Characters[CyclicSum(text, 10, value) % 11]);
  if (text.size() >= 10) {
    check += kCode11Characters[CyclicSum(std::u16string(text) + check, 9, value) % 11];
  }
  return check;
}

std::u16string Code39CheckDigit(std::u16string_view text) {
  if (IsBlank(text)) return {};
  int64_t sum = 0;
  for (char16_t character : text) sum += ValueOf(character, kCode39Characters);
  return std::u16string(1, kCode39Characters[sum % 43]);
}

std::u16string Code39ExtendedCheckDigit(std::u16string_view text) {
  std::u16string folded;
  for (char16_t character : text) {
    if (character >= u'a' && character <= u'z') character -= u'a' - u'A';
    if (kCode39Characters.find(character) != kCode39Characters.npos) folded += character;
  }
  return Code39CheckDigit(folded);
}

std::u16string TableSumCheckDigit(std::u16string_view text) {
  // Rows and columns count from 1, the sixth as 0.
  size_t rows = 0;
  size_t columns = 0;
  size_t characters = 0;
  for (char16_t character : text) {
    const size_t position = kRoyalMailCharacters.find(character);
    if (position == kRoyalMailCharacters.npos) continue;
    rows += position / 6 + 1;
    columns += position % 6 + 1;
    ++characters;
  }
  if (characters == 0) return {};
  return std::u16string(1, kRoyalMailCharacters[(rows + 5) % 6 * 6 + (columns + 5) % 6]);
}

std::u16string Code128CheckDigit(std::u16string_view values) {
  if (values.empty()) return {};
  int64_t sum = values[0];
  for (size_t i = 1; i < values.size(); ++i) sum += static_cast<int64_t>(i) * values[i];
  return std::u16string(1, static_cast<char16_t>(sum % 103));
}

std::u16string Code93CheckDigit(std::u16string_view values) {
  if (values.empty()) return {};
  std::u16string with_check(values);
  with_check += static_cast<char16_t>(CyclicSum(with_check, 20, SymbolValue) % 47);
  with_check += static_cast<char16_t>(CyclicSum(with_check, 15, SymbolValue) % 47);
  return with_check.substr(values.size());
}

std::u16string Code16KCheckDigit(std::u16string_view values) {
  if (values.empty()) return {};
  int64_t first = 0;
  int64_t second = 0;
  for (size_t i = 0; i < values.size(); ++i) {
    first += static_cast<int64_t>(i + 2) * values[i];
    second += static_cast<int64_t>(i + 1) * values[i];
  }
  first %= 107;
  second += static_cast<int64_t>(values.size() + 1) * first;
  return {static_cast<char16_t>(first), static_cast<char16_t>(second % 107)};
}

}  // namespace tavix
