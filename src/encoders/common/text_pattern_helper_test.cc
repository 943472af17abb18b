#include "encoders/common/text_pattern_helper.h"

#include <gtest/gtest.h>

#include "base/digits.h"
#include "encoders/common/character_checks.h"

namespace tavix {
namespace {

using namespace TextPatternHelper;
using namespace CharacterChecks;

TEST(TextPatternHelper, MakesCapitalsOfAsciiLettersOnly) {
  EXPECT_EQ(ToCapitals(u"az-\u0131\u00E9\u00DF1"), u"AZ-\u0131\u00E9\u00DF1");
}

TEST(TextPatternHelper, WritesWidthsAsElements) {
  EXPECT_EQ(WidthsToModules("2331112"), "1100011101011");
  EXPECT_EQ(WidthsToModules("111", /*bar_first=*/false), "010");
  EXPECT_EQ(WideNarrowToElements("3311"), "2*10");
  EXPECT_EQ(WideNarrowToElements("1212"), "1*1*");
  EXPECT_EQ(EanDigitModules(0, 'A'), "0001101");
  EXPECT_EQ(EanDigitModules(0, 'B'), "0100111");
  EXPECT_EQ(EanDigitModules(0, 'C'), "1110010");
}

TEST(CharacterChecks, KnowOnlyAsciiDigitsAndLetters) {
  for (char16_t beside : {u'@', u'[', u'`', u'{', u'\u00e9'}) EXPECT_FALSE(IsAsciiLetter(beside));
  EXPECT_TRUE(IsAsciiLetter(u'Z'));
  EXPECT_TRUE(IsAllDigits(u"0123"));
  EXPECT_FALSE(IsAllDigits(u""));
  EXPECT_FALSE(IsAllDigits(u"\u0661"));
  EXPECT_TRUE(IsAlphanumericText(u"A:B $%*+-./0", false));
  EXPECT_FALSE(IsAlphanumericText(u"A:B", true));
  EXPECT_FALSE(IsAlphanumericText(u"abc", false));
  EXPECT_FALSE(IsAlphanumericText(u"A#B", false));
}

TEST(CharacterChecks, WriteBitsHighestFirst) {
  EXPECT_EQ(ToBinaryDigits(5, 4), "0101");
  EXPECT_EQ(ToBinaryDigits(5, 2), "01");
  EXPECT_EQ(ToBinaryDigits(1, 70), std::string(69, '0') + "1");
  EXPECT_EQ(ToBinaryDigits(-2, 66), std::string(65, '1') + "0");
}

}  // namespace
}  // namespace tavix
