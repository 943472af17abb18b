#include "base/large_integer.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "base/digits.h"
#include "base/exception.h"

namespace tavix {
namespace {

void DropLeadingZeros(std::vector<uint32_t>& magnitude) {
  while (!magnitude.empty() && magnitude.back() == 0) magnitude.pop_back();
}

}  // namespace

LargeInteger::LargeInteger(int64_t value) : negative_(value < 0) {
  uint64_t rest = negative_ ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
  for (; rest != 0; rest >>= 32) magnitude_.push_back(static_cast<uint32_t>(rest));
}

LargeInteger::LargeInteger(bool negative, Magnitude magnitude) : magnitude_(std::move(magnitude)) {
  DropLeadingZeros(magnitude_);
  negative_ = negative && !magnitude_.empty();
}

LargeInteger LargeInteger::ParseDigits(std::u16string_view text) {
  Magnitude magnitude;
  for (char16_t character : text) {
    if (!IsDigit(character)) continue;
    uint64_t carry = character - u'0';
    for (uint32_t& word : magnitude) {
      carry += uint64_t{word} * 10;
      word = static_cast<uint32_t>(carry);
      carry >>= 32;
    }
    if (carry != 0) magnitude.push_back(static_cast<uint32_t>(carry));
  }
  return LargeInteger(false, std::move(magnitude));
}

std::strong_ordering LargeInteger::CompareMagnitudes(const Magnitude& a, const Magnitude& b) {
  if (a.size() != b.size()) return a.size() <=> b.size();
  return std::lexicographical_compare_three_way(a.rbegin(), a.rend(), b.rbegin(), b.rend());
}

LargeInteger::Magnitude LargeInteger::AddMagnitudes(const Magnitude& a, const Magnitude& b) {
  Magnitude sum(std::max(a.size(), b.size()) + 1);
  uint64_t carry = 0;
  for (size_t i = 0; i < sum.size(); ++i) {
    carry += (i < a.size() ? a[i] : 0);
    carry += (i < b.size() ? b[i] : 0);
    sum[i] = static_cast<uint32_t>(carry);
    carry >>= 32;
  }
  return sum;
}

LargeInteger::Magnitude LargeInteger::SubtractMagnitudes(const Magnitude& a, const Magnitude& b) {
  Magnitude difference(a.size());
  uint64_t borrow = 0;
  for (size_t i = 0; i < a.size(); ++i) {
    const uint64_t word = uint64_t{a[i]} - (i < b.size() ? b[i] : 0) - borrow;
    difference[i] = static_cast<uint32_t>(word);
    borrow = word >> 63;
  }
  return difference;
}

LargeInteger operator+(const LargeInteger& a, const LargeInteger& b) {
  if (a.negative_ == b.negative_) {
    return LargeInteger(a.negative_, LargeInteger::AddMagnitudes(a.magnitude_, b.magnitude_));
  }
  if (LargeInteger::CompareMagnitudes(a.magnitude_, b.magnitude_) < 0) return b + a;
  return LargeInteger(a.negative_, LargeInteger::SubtractMagnitudes(a.magnitude_, b.magnitude_));
}

LargeInteger operator-(const LargeInteger& a, const LargeInteger& b) {
  return a + LargeInteger(!b.negative_, b.magnitude_);
}

LargeInteger operator*(const LargeInteger& a, const LargeInteger& b) {
  LargeInteger::Magnitude product(a.magnitude_.size() + b.magnitude_.size());
  for (size_t i = 0; i < a.magnitude_.size(); ++i) {
    uint64_t carry = 0;
    for (size_t j = 0; j < b.magnitude_.size(); ++j) {
      carry += uint64_t{a.magnitude_[i]} * b.magnitude_[j] + product[i + j];
      product[i + j] = static_cast<uint32_t>(carry);
      carry >>= 32;
    }
    product[i + b.magnitude_.size()] = static_cast<uint32_t>(carry);
  }
  return LargeInteger(a.negative_ != b.negative_, std::move(product));
}

std::strong_ordering operator<=>(const LargeInteger& a, const LargeInteger& b) {
  if (a.negative_ != b.negative_) return b.negative_ <=> a.negative_;
  return a.negative_ ? LargeInteger::CompareMagnitudes(b.magnitude_, a.magnitude_)
                     : LargeInteger::CompareMagnitudes(a.magnitude_, b.magnitude_);
}

uint32_t LargeInteger::DivideByWord(Magnitude& dividend, uint32_t divisor) {
  uint64_t remainder = 0;
  for (size_t i = dividend.size(); i-- > 0;) {
    remainder = remainder << 32 | dividend[i];
    dividend[i] = static_cast<uint32_t>(remainder / divisor);
    remainder %= divisor;
  }
  return static_cast<uint32_t>(remainder);
}

// Long division word by word. Each quotient word is estimated from the leading words, at most 2 too large, and put
// right; for that the divisor's highest bit must be set, so both numbers are shifted first.
LargeInteger::Magnitude LargeInteger::DivideByWords(Magnitude& dividend, Magnitude divisor) {
  const int shift = std::countl_zero(divisor.back());
  const auto shift_left = [shift](Magnitude& words) {
    uint64_t carry = 0;
    for (uint32_t& word : words) {
      carry |= uint64_t{word} << shift;
      word = static_cast<uint32_t>(carry);
      carry >>= 32;
    }
  };
  const size_t count = divisor.size();
  shift_left(divisor);
  Magnitude rest = std::move(dividend);
  rest.push_back(0);
  shift_left(rest);
  dividend.assign(rest.size() - count, 0);

  constexpr uint64_t kBase = uint64_t{1} << 32;
  for (size_t i = dividend.size(); i-- > 0;) {
    const uint64_t leading = uint64_t{rest[i + count]} << 32 | rest[i + count - 1];
    uint64_t quotient = leading / divisor[count - 1];
    uint64_t remainder = leading % divisor[count - 1];
    while (remainder < kBase &&
           (quotient >= kBase || quotient * divisor[count - 2] > (remainder << 32 | rest[i + count - 2]))) {
      --quotient;
      remainder += divisor[count - 1];
    }

    uint64_t carry = 0;
    uint64_t borrow = 0;
    for (size_t j = 0; j <= count; ++j) {
      if (j < count) carry += quotient * divisor[j];
      const uint64_t word = uint64_t{rest[i + j]} - static_cast<uint32_t>(carry) - borrow;
      rest[i + j] = static_cast<uint32_t>(word);
      borrow = word >> 63;
      carry >>= 32;
    }
    if (borrow != 0) {
      --quotient;
      carry = 0;
      for (size_t j = 0; j <= count; ++j) {
        carry += uint64_t{rest[i + j]} + (j < count ? divisor[j] : 0);
        rest[i + j] = static_cast<uint32_t>(carry);
        carry >>= 32;
      }
    }
    dividend[i] = static_cast<uint32_t>(quotient);
  }

  for (size_t i = 0; i < count; ++i) {
    rest[i] = static_cast<uint32_t>((uint64_t{rest[i + 1]} << 32 | rest[i]) >> shift);
  }
  rest.resize(count);
  return rest;
}

LargeDivision LargeInteger::DivRem(const LargeInteger& dividend, const LargeInteger& divisor) {
  if (divisor.magnitude_.empty()) throw DivideByZeroException("Division of a large number by 0.");
  if (CompareMagnitudes(dividend.magnitude_, divisor.magnitude_) < 0) return {0, dividend};
  Magnitude quotient = dividend.magnitude_;
  Magnitude remainder = divisor.magnitude_.size() == 1 ? Magnitude{DivideByWord(quotient, divisor.magnitude_[0])}
                                                       : DivideByWords(quotient, divisor.magnitude_);
  return {LargeInteger(dividend.negative_ != divisor.negative_, std::move(quotient)),
          LargeInteger(dividend.negative_, std::move(remainder))};
}

int32_t LargeInteger::ToInt32() const {
  const int64_t magnitude = magnitude_.empty() ? 0 : magnitude_[0];
  const int64_t value = negative_ ? -magnitude : magnitude;
  if (magnitude_.size() > 1 || value != static_cast<int32_t>(value)) {
    throw OverflowException("The number is too large for 32 bits.");
  }
  return static_cast<int32_t>(value);
}

std::u16string LargeInteger::ToString() const {
  // Nine digits at a time, from the lowest; the zeros in front of the last group go at the end.
  std::u16string reversed;
  for (Magnitude rest = magnitude_; !rest.empty(); DropLeadingZeros(rest)) {
    uint32_t group = DivideByWord(rest, 1'000'000'000);
    for (int i = 0; i < 9; ++i, group /= 10) reversed += static_cast<char16_t>(u'0' + group % 10);
  }
  while (!reversed.empty() && reversed.back() == u'0') reversed.pop_back();
  if (reversed.empty()) reversed = u"0";
  if (negative_) reversed += u'-';
  return {reversed.rbegin(), reversed.rend()};
}

std::u16string LargeInteger::ToStringRadix(int radix) const {
  if (radix < 2 || radix > 36) return {};
  std::u16string reversed;
  for (Magnitude rest = magnitude_; !rest.empty(); DropLeadingZeros(rest)) {
    reversed += u"0123456789abcdefghijklmnopqrstuvwxyz"[DivideByWord(rest, static_cast<uint32_t>(radix))];
  }
  if (reversed.empty()) reversed = u"0";
  if (negative_) reversed += u'-';
  return {reversed.rbegin(), reversed.rend()};
}

}  // namespace tavix
