#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tavix {

// The signs and symbols with which a culture writes numbers. Digits are always 0 to 9. As made, they are those of the
// invariant culture.
struct NumberFormat {
  std::u16string DecimalSeparator = u".";
  std::u16string GroupSeparator = u",";
  std::u16string NegativeSign = u"-";
  std::u16string PositiveSign = u"+";
  std::u16string NaNSymbol = u"NaN";
  std::u16string PositiveInfinitySymbol = u"Infinity";
  std::u16string NegativeInfinitySymbol = u"-Infinity";
  bool IsReadOnly = false;

  // What ICU knows of the locale.
  static NumberFormat ForLocale(const std::string& locale);
};

std::u16string NumberText(int32_t value, const NumberFormat& format);
// The shortest digits that read back as the same number, with an exponent beyond nine places before the point or four
// behind it.
std::u16string NumberText(float value, const NumberFormat& format);

// Space around the number and a sign before it are allowed; numbers with fractions also take an exponent and group
// separators. None for any other text and for what the type cannot hold.
std::optional<int64_t> ParseInteger(std::u16string_view text, const NumberFormat& format);
std::optional<double> ParseDouble(std::u16string_view text, const NumberFormat& format);

}  // namespace tavix
