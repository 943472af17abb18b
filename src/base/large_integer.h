#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tavix {

struct LargeDivision;

// A whole number of any size, for codes that write long numbers in digits to an unusual base.
class LargeInteger {
 public:
  LargeInteger() = default;
  LargeInteger(int64_t value);  // NOLINT: numbers are numbers

  // The digits 0 to 9 of a text as one decimal number; other characters are skipped. No digits give 0.
  static LargeInteger ParseDigits(std::u16string_view text);

  // The quotient cut toward zero, the remainder with the sign of the dividend. Throws DivideByZeroException.
  static LargeDivision DivRem(const LargeInteger& dividend, const LargeInteger& divisor);

  friend LargeInteger operator+(const LargeInteger& a, const LargeInteger& b);
  friend LargeInteger operator-(const LargeInteger& a, const LargeInteger& b);
  friend LargeInteger operator*(const LargeInteger& a, const LargeInteger& b);
  friend std::strong_ordering operator<=>(const LargeInteger& a, const LargeInteger& b);
  friend bool operator==(const LargeInteger& a, const LargeInteger& b) = default;

  // Throws OverflowException when the number does not fit.
  int32_t ToInt32() const;

  // In decimal.
  std::u16string ToString() const;
  // To a base from 2 to 36, whose digits above 9 are small letters; empty for any other base.
  std::u16string ToStringRadix(int radix) const;

 private:
  // Lowest word first, the last word not 0.
  using Magnitude = std::vector<uint32_t>;

  LargeInteger(bool negative, Magnitude magnitude);

  static std::strong_ordering CompareMagnitudes(const Magnitude& a, const Magnitude& b);
  static Magnitude AddMagnitudes(const Magnitude& a, const Magnitude& b);
  // a - b, which is not negative.
  static Magnitude SubtractMagnitudes(const Magnitude& a, const Magnitude& b);
  // Divides in place and returns the remainder.
  static uint32_t DivideByWord(Magnitude& dividend, uint32_t divisor);
  // The same for a divisor of at least two words.
  static Magnitude DivideByWords(Magnitude& dividend, Magnitude divisor);

  bool negative_ = false;  // never for 0
  Magnitude magnitude_;
};

struct LargeDivision {
  LargeInteger Quotient;
  LargeInteger Remainder;
};

}  // namespace tavix
