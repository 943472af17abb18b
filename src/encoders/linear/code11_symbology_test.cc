#include "encoders/linear/code11_symbology.h"

#include <gtest/gtest.h>

#include <vector>

#include "encoders/linear/wide_narrow_test_helpers.h"
#include "symbology/code11_patterns.h"

namespace tavix {
namespace {

TEST(Code11Symbology, AddsOneCheckCharacterOrTwo) {
  std::vector<std::string_view> table(kCode11Widths.begin(), kCode11Widths.end());
  table.push_back(kCode11StartStopWidths);
  const auto read = [&](const std::u16string& text, CheckSumMode mode) {
    return ReadSpacedCharacters(Draw<Code11Symbology>(text, mode), std::u16string(kCode11Characters) + u'*', table);
  };
  // 5 + 2 * 4 + 3 * 10 + 4 * 3 + 5 * 2 + 6 * 1 = 71, modulo 11: 5.
  EXPECT_EQ(read(u"123-45", CheckSumMode::Standard), u"*123-455*");
  EXPECT_EQ(read(u"123-45", CheckSumMode::Off), u"*123-45*");
  // Ten fives: C 5 * 55 = 275, modulo 11: 0. K 5 * (2 + ... + 9 + 1 + 2) = 235, modulo 11: 4.
  EXPECT_EQ(read(u"5555555555", CheckSumMode::Standard), u"*555555555504*");
}

}  // namespace
}  // namespace tavix
