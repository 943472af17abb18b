#include "encoders/databar/databar_item_symbology.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <random>

#include "encoders/common/encoder_test_helpers.h"
#include "encoders/databar/databar_limited_symbology.h"
#include "encoders/databar/databar_omni_directional_symbology.h"
#include "symbology/databar_groups.h"
#include "symbology/symbol_test_helpers.h"

namespace tavix {
namespace {

template <class Symbology>
std::string Encode(const std::u16string& text) {
  return Symbology(GeneratorContext()).Encode(text);
}

std::u16string ToDigits(int64_t number) {
  std::u16string digits(13, u'0');
  for (size_t i = digits.size(); number > 0; number /= 10) digits[--i] = static_cast<char16_t>(u'0' + number % 10);
  return digits;
}

TEST(DatabarItemSymbology, DrawsTheRowsOfTheStandard) {
  // Number 0, between the guards: outside character, finder 0, inside character from right to left; then the same from
  // the other end, with finder 3.
  EXPECT_EQ(RunLengths(Encode<DatabarOmniDirectionalSymbology>(u"0"), '0'),
            "11"
            "11112181"
            "38211"
            "72111111"
            "11111127"
            "11913"
            "18121111"
            "11");
  EXPECT_EQ(RunLengths(Encode<DatabarLimitedSymbology>(u"0036000291452"), '0'),
            "11"
            "11116331311121"
            "11111113212111"
            "15211113312311"
            "115");
}

int64_t ReadOmniDirectional(const std::string& modules) {
  const std::string widths = RunLengths(modules, '0');
  EXPECT_EQ(modules.size(), 96u);
  EXPECT_EQ(widths.size(), 46u);
  const std::string mirrored = MirrorWidths(widths);
  auto half = [](std::string_view half_row) {
    const int outside = DatabarCharacterValue(kDatabarOutside, half_row.substr(2, 8));
    const int inside = DatabarCharacterValue(kDatabarInside, MirrorWidths(half_row.substr(15, 8)));
    EXPECT_GE(outside, 0);
    EXPECT_GE(inside, 0);
    return int64_t{1597} * outside + inside;
  };
  return 4537077 * half(widths) + half(mirrored);
}

int64_t ReadLimited(const std::string& modules) {
  const std::string widths = RunLengths(modules, '0');
  EXPECT_EQ(modules.size(), 79u);
  EXPECT_EQ(widths.size(), 47u);
  const int left = DatabarCharacterValue(kDatabarLimited, widths.substr(2, 14));
  const int right = DatabarCharacterValue(kDatabarLimited, widths.substr(30, 14));
  EXPECT_GE(left, 0);
  EXPECT_GE(right, 0);
  return int64_t{2013571} * left + right;
}

TEST(DatabarItemSymbology, GivesEveryNumberBack) {
  std::mt19937_64 random(1);
  for (int i = 0; i < 10'000; ++i) {
    const int64_t number = i == 0 ? 9'999'999'999'999 : static_cast<int64_t>(random() % 10'000'000'000'000);
    ASSERT_EQ(ReadOmniDirectional(Encode<DatabarOmniDirectionalSymbology>(ToDigits(number))), number);
    const int64_t small = number % 2'000'000'000'000;
    ASSERT_EQ(ReadLimited(Encode<DatabarLimitedSymbology>(ToDigits(small))), small);
  }
}

TEST(DatabarItemSymbology, TakesNumbersInAllTheirForms) {
  struct Case {
    std::u16string Data, Shown;
  };
  for (const Case& c : {
           Case{u"(01)09501101530003", u"(01)09501101530003"},
           Case{u"0109501101530003", u"(01)09501101530003"},
           Case{u"09501101530003", u"(01)09501101530003"},
           Case{u"(01)0950110153000", u"(01)09501101530003"},
           Case{u"0 950110 153000", u"(01)09501101530003"},
           Case{u"01234567890128", u"(01)01234567890128"},  // 01 is no identifier here
           Case{u"(01)01234567890128", u"(01)01234567890128"},
           Case{u"12", u"(01)12000000000005"},
       }) {
    EXPECT_EQ(ShownText<DatabarOmniDirectionalSymbology>(c.Data), c.Shown);
  }
  GeneratorContext unchecked;
  unchecked.UseChecksum = CheckSumMode::Off;
  EXPECT_EQ(ShownText<DatabarTruncatedSymbology>(u"09501101530003", unchecked), u"(01)0950110153000");
  EXPECT_EQ(ShownText<DatabarLimitedSymbology>(u"00000000000420"), u"(01)00000000000420");
  EXPECT_EQ(ShownText<DatabarLimitedSymbology>(u"0"), u"(01)00000000000000");
}

TEST(DatabarItemSymbology, LimitedRefusesLargeNumbers) {
  EXPECT_NO_THROW(Encode<DatabarLimitedSymbology>(u"1999999999999"));
  EXPECT_THROW(Encode<DatabarLimitedSymbology>(u"2000000000000"), BarcodeException);
}

TEST(DatabarItemSymbology, TruncatedIsThirteenModulesHigh) {
  auto bar_height = [](const GeneratorContext& context) {
    return ComputeLayout(context, {"1", {}, {}, {}}, DatabarTruncatedSymbology(context)).BarHeight;
  };
  GeneratorContext context;
  context.TextPosition = TextPosition::Hidden;
  context.Resolution = {254, 254};
  context.X = 0.6f;
  context.BarHeight = 15;
  EXPECT_EQ(bar_height(context), 78);
  context.BarHeight = 5;
  EXPECT_EQ(bar_height(context), 50);
  context.X = 0.01f;  // no module is narrower than a pixel
  EXPECT_EQ(bar_height(context), 13);
}

}  // namespace
}  // namespace tavix
