#include "values/number_format.h"

#include <unicode/dcfmtsym.h>

#include <charconv>
#include <cmath>
#include <cstdlib>

#include "base/digits.h"
#include "base/exception.h"
#include "base/utf.h"
#include "base/white_space.h"

namespace tavix {
namespace {

// Takes `part` off the front of the text.
bool Skip(std::u16string_view& text, std::u16string_view part) {
  if (part.empty() || !text.starts_with(part)) return false;
  text.remove_prefix(part.size());
  return true;
}

// Every culture also reads the plain signs, which all keyboards have.
std::string TakeSign(std::u16string_view& text, const NumberFormat& format) {
  if (Skip(text, format.NegativeSign) || Skip(text, u"-")) return "-";
  Skip(text, format.PositiveSign) || Skip(text, u"+");
  return "";
}

template <class Number>
std::optional<Number> ReadAll(const std::string& digits) {
  Number number;
  const char* end = digits.data() + digits.size();
  auto [read_end, fault] = std::from_chars(digits.data(), end, number);
  if (fault != std::errc() || read_end != end) return std::nullopt;
  return number;
}

}  // namespace

NumberFormat NumberFormat::ForLocale(const std::string& locale) {
  UErrorCode status = U_ZERO_ERROR;
  icu::DecimalFormatSymbols symbols(icu::Locale(locale.c_str()), status);
  NumberFormat format;
  if (U_FAILURE(status)) throw NotSupportedException("There are no number formats for " + locale + ".");
  auto text = [&](icu::DecimalFormatSymbols::ENumberFormatSymbol symbol) {
    icu::UnicodeString value = symbols.getSymbol(symbol);
    return std::u16string(value.getBuffer(), value.length());
  };
  format.DecimalSeparator = text(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol);
  format.GroupSeparator = text(icu::DecimalFormatSymbols::kGroupingSeparatorSymbol);
  format.NegativeSign = text(icu::DecimalFormatSymbols::kMinusSignSymbol);
  format.PositiveSign = text(icu::DecimalFormatSymbols::kPlusSignSymbol);
  format.NaNSymbol = text(icu::DecimalFormatSymbols::kNaNSymbol);
  format.PositiveInfinitySymbol = text(icu::DecimalFormatSymbols::kInfinitySymbol);
  format.NegativeInfinitySymbol = format.NegativeSign + format.PositiveInfinitySymbol;
  return format;
}

std::u16string NumberText(int32_t value, const NumberFormat& format) {
  std::u16string digits = Latin1ToUtf16(std::to_string(std::abs(int64_t{value})));
  return value < 0 ? format.NegativeSign + digits : digits;
}

std::u16string NumberText(float value, const NumberFormat& format) {
  if (std::isnan(value)) return format.NaNSymbol;
  if (std::isinf(value)) return value > 0 ? format.PositiveInfinitySymbol : format.NegativeInfinitySymbol;
  std::u16string sign = std::signbit(value) ? format.NegativeSign : u"";
  if (value == 0) return sign + u"0";

  // "d.ddde+xx", the shortest that reads back
  char buffer[32];
  std::string_view text(
      buffer,
      std::to_chars(buffer, buffer + sizeof buffer, std::fabs(value), std::chars_format::scientific).ptr - buffer);
  size_t e = text.find('e');
  std::u16string digits = Latin1ToUtf16(text.substr(0, 1));
  if (e > 1) digits += Latin1ToUtf16(text.substr(2, e - 2));
  int exponent = std::stoi(std::string(text.substr(e + 1)));  // of the first digit

  if (exponent > 8 || exponent < -4) {
    std::u16string result = sign + digits[0];
    if (digits.size() > 1) result += format.DecimalSeparator + digits.substr(1);
    std::u16string magnitude = Latin1ToUtf16(std::to_string(std::abs(exponent)));
    return result + u"E" + (exponent < 0 ? format.NegativeSign : format.PositiveSign) +
           (magnitude.size() < 2 ? u"0" : u"") + magnitude;
  }
  if (exponent < 0) {
    return sign + u"0" + format.DecimalSeparator + std::u16string(-exponent - 1, u'0') + digits;
  }
  size_t whole = static_cast<size_t>(exponent) + 1;
  if (digits.size() <= whole) return sign + digits + std::u16string(whole - digits.size(), u'0');
  return sign + digits.substr(0, whole) + format.DecimalSeparator + digits.substr(whole);
}

std::optional<int64_t> ParseInteger(std::u16string_view text, const NumberFormat& format) {
  text = Trim(text);
  std::string digits = TakeSign(text, format);
  if (text.empty()) return std::nullopt;
  for (char16_t c : text) {
    if (!IsDigit(c)) return std::nullopt;
    digits += static_cast<char>(c);
  }
  return ReadAll<int64_t>(digits);
}

std::optional<double> ParseDouble(std::u16string_view text, const NumberFormat& format) {
  text = Trim(text);
  std::string number = TakeSign(text, format);
  bool has_digit = false, has_point = false;
  while (!text.empty() && text[0] != u'e' && text[0] != u'E') {
    if (IsDigit(text[0])) {
      number += static_cast<char>(text[0]);
      has_digit = true;
      text.remove_prefix(1);
    } else if (!has_point && Skip(text, format.DecimalSeparator)) {
      number += '.';
      has_point = true;
    } else if (!has_digit || has_point || !Skip(text, format.GroupSeparator)) {
      return std::nullopt;
    }
  }
  if (!has_digit) return std::nullopt;
  if (!text.empty()) {
    text.remove_prefix(1);
    number += 'e' + TakeSign(text, format);
    if (text.empty()) return std::nullopt;
    for (char16_t c : text) {
      if (!IsDigit(c)) return std::nullopt;
      number += static_cast<char>(c);
    }
  }
  return ReadAll<double>(number);
}

}  // namespace tavix
