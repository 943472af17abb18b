#include "base/large_integer.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "base/exception.h"

namespace tavix {
namespace {

TEST(LargeInteger, WritesAndReadsDecimalNumbers) {
  EXPECT_EQ(LargeInteger(std::numeric_limits<int64_t>::min()).ToString(), u"-9223372036854775808");
  EXPECT_EQ(LargeInteger(1'000'000'000).ToString(), u"1000000000");
  EXPECT_EQ(LargeInteger().ToString(), u"0");
  const std::u16string long_number = u"123000000000000000000000000000456000000000000000000789";
  EXPECT_EQ(LargeInteger::ParseDigits(long_number).ToString(), long_number);
  EXPECT_EQ(LargeInteger::ParseDigits(u"12-34"), 1234);
  EXPECT_EQ(LargeInteger::ParseDigits(u"none"), 0);
  EXPECT_EQ(LargeInteger(-2147483648).ToInt32(), -2147483648);
  EXPECT_THROW(LargeInteger(2147483648).ToInt32(), OverflowException);
}

TEST(LargeInteger, WritesNumbersToOtherBases) {
  struct Case {
    int64_t value;
    int radix;
    std::u16string text;
  };
  for (const Case& c : {Case{-0xFACE0000000B, 16, u"-face0000000b"}, Case{0xFFFFFFFF, 2, std::u16string(32, u'1')},
                        Case{1'000'000'007, 10, u"1000000007"}, Case{36 * 36 * 35 + 10, 36, u"z0a"}, Case{0, 3, u"0"},
                        Case{5, 1, u""}, Case{5, 37, u""}}) {
    EXPECT_EQ(LargeInteger(c.value).ToStringRadix(c.radix), c.text);
  }
}

TEST(LargeInteger, DividesTowardZero) {
  struct Case {
    int64_t dividend, divisor, quotient, remainder;
  };
  for (const Case& c : {Case{-7, 2, -3, -1}, Case{7, -2, -3, 1}, Case{5, 9, 0, 5}, Case{-6, 3, -2, 0}}) {
    const LargeDivision result = LargeInteger::DivRem(c.dividend, c.divisor);
    EXPECT_EQ(result.Quotient, c.quotient);
    EXPECT_EQ(result.Remainder, c.remainder);
  }
  EXPECT_THROW(LargeInteger::DivRem(1, 0), DivideByZeroException);
}

// Words of all zeros and all ones lead into the rare steps of long division.
TEST(LargeInteger, KeepsTheLawsOfArithmetic) {
  std::mt19937_64 random(1);
  const auto number = [&] {
    LargeInteger value;
    for (uint64_t words = random() % 7; words > 0; --words) {
      const uint64_t kind = random() % 4;
      const int64_t word = kind == 0 ? 0 : kind == 1 ? 0xFFFFFFFF : kind == 2 ? 0x80000000 : random() & 0xFFFFFFFF;
      value = value * 0x100000000 + word;
    }
    return random() % 2 == 0 ? value : 0 - value;
  };
  for (int round = 0; round < 50'000; ++round) {
    const LargeInteger a = number(), b = number(), c = number();
    ASSERT_EQ((a + b) * c, a * c + b * c);
    ASSERT_EQ(a - b + b, a);
    ASSERT_EQ(a < b, a - b < 0);
    if (b == 0) continue;
    const auto [quotient, remainder] = LargeInteger::DivRem(a, b);
    ASSERT_EQ(quotient * b + remainder, a);
    ASSERT_LT(remainder * remainder, b * b);
    ASSERT_TRUE(remainder == 0 || (remainder < 0) == (a < 0));
  }
}

}  // namespace
}  // namespace tavix
