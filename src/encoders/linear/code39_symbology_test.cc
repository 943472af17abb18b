#include "encoders/linear/code39_symbology.h"

#include <gtest/gtest.h>

#include <vector>

#include "encoders/common/encoder_test_helpers.h"
#include "encoders/linear/code39_extended_symbology.h"
#include "encoders/linear/pzn_symbology.h"
#include "encoders/linear/vin_symbology.h"
#include "encoders/linear/wide_narrow_test_helpers.h"
#include "symbology/code39_patterns.h"

namespace tavix {
namespace {

// What a reader of Code 39 finds, with the * that start and stop a symbol.
template <class Symbology>
std::u16string ReadCode39(const std::u16string& text, CheckSumMode checksum = CheckSumMode::Standard) {
  std::vector<std::string_view> table(kCode39Widths.begin(), kCode39Widths.end());
  table.push_back(kCode39StartStopWidths);
  return ReadSpacedCharacters(Draw<Symbology>(text, checksum), std::u16string(kCode39Characters) + u'*', table);
}

TEST(Code39Symbology, DrawsItsCharactersAndTheOptionalCheckCharacter) {
  EXPECT_EQ(ReadCode39<Code39Symbology>(u"CODE 39"), u"*CODE 39*");
  EXPECT_EQ(ReadCode39<Code39Symbology>(u"ab1"), u"*AB1*");
  ExpectRefused<Code39Symbology>(u"a*", "'*' (U+002A)");
  ExpectRefused<Code39Symbology>(u"\u0131", "'\u0131' (U+0131)");  // no I, whatever a Turkish reader thinks
  // 12 + 24 + 13 + 14 + 38 + 3 + 9 = 113, modulo 43: 27, R.
  EXPECT_EQ(ReadCode39<Code39Symbology>(u"CODE 39", CheckSumMode::Always), u"*CODE 39R*");
}

TEST(Code39ExtendedSymbology, WritesMissingCharactersAsPairs) {
  EXPECT_EQ(ReadCode39<Code39ExtendedSymbology>(u"a/\u007F"), u"*+A/O%T*");
  EXPECT_EQ(ReadCode39<Code39ExtendedSymbology>(u"a1", CheckSumMode::Always), u"*+A19*");
  ExpectRefused<Code39ExtendedSymbology>(u"a\u00E4", "\u00E4");
}

TEST(VinSymbology, OnlyShortNumbersGetACheckCharacter) {
  EXPECT_EQ(ReadCode39<VinSymbology>(u"wvwzzz1jz3w386752"), u"*WVWZZZ1JZ3W386752*");
  EXPECT_EQ(ShownText<VinSymbology>(u"WVWZZZ 1JZ3W386752 0"), u"WVWZZZ1JZ3W386752");
  ExpectRefused<VinSymbology>(u"WVWZZZ1JZ3W38675O", "'O'");
  // Filled up with zeros: 8 * 1 + 7 * 4 = 36, modulo 11: 3.
  EXPECT_EQ(ReadCode39<VinSymbology>(u"1M"), u"*1M000000300000000*");
}

TEST(PznSymbology, TellsOldAndPresentNumbersApart) {
  struct Case {
    std::u16string Data, Symbol;
    CheckSumMode Mode = CheckSumMode::Standard;
  };
  for (const Case& c : {Case{u"123456", u"1234562"},
                        {u"1234562", u"1234562"},
                        {u"123456", u"123456", CheckSumMode::Off},
                        {u"1234567", u"12345678"},
                        {u"PZN-12345678", u"12345678"},
                        {u"1234567", u"12345678", CheckSumMode::Off}}) {
    EXPECT_EQ(ReadCode39<PznSymbology>(c.Data, c.Mode), u"*-" + c.Symbol + u'*');
  }
  EXPECT_EQ(ShownText<PznSymbology>(u"1234567"), u"PZN-12345678");
  ExpectRefused<PznSymbology>(u"1234561", "1234561");
}

}  // namespace
}  // namespace tavix
