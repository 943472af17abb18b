#include "encoders/linear/code93_symbology.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "encoders/common/encoder_test_helpers.h"
#include "encoders/linear/code93_extended_symbology.h"
#include "encoders/linear/wide_narrow_test_helpers.h"
#include "symbology/code93_patterns.h"
#include "symbology/symbol_test_helpers.h"

namespace tavix {
namespace {

// The symbol values between start and stop.
template <class Symbology>
std::vector<int> ReadCode93(const std::u16string& text) {
  constexpr size_t kModules = 9;
  const std::string start_stop = "101011110";
  const std::string pattern = Draw<Symbology>(text);
  EXPECT_TRUE(pattern.starts_with(start_stop) && pattern.ends_with(start_stop + '1')) << pattern;
  std::vector<int> values;
  for (size_t begin = kModules; begin + kModules + 1 < pattern.size(); begin += kModules) {
    const std::string widths = RunLengths(pattern.substr(begin, kModules), '1');
    values.push_back(static_cast<int>(std::ranges::find(kCode93Widths, widths) - kCode93Widths.begin()));
  }
  return values;
}

TEST(Code93Symbology, AlwaysAddsTwoCheckCharacters) {
  EXPECT_EQ(ReadCode93<Code93Symbology>(u"TEST93"), (std::vector<int>{29, 14, 28, 29, 9, 3, 41, 6}));
  EXPECT_EQ(ReadCode93<Code93Symbology>(u"test93"), ReadCode93<Code93Symbology>(u"TEST93"));
  EXPECT_EQ(ReadCode93<Code93Symbology>(u" "), (std::vector<int>{38, 38, 20}));
  EXPECT_EQ(ReadCode93<Code93Symbology>(u"1YJ"), (std::vector<int>{1, 34, 19, 43, 46}));  // both are shift characters
  ExpectRefused<Code93Symbology>(u"test*93", "'*'");
}

TEST(Code93ExtendedSymbology, ShiftCharactersCountInTheCheckCharacters) {
  EXPECT_EQ(ReadCode93<Code93ExtendedSymbology>(u"a"), (std::vector<int>{46, 10, 8, 25}));
  ExpectRefused<Code93ExtendedSymbology>(u"a\u00E4", "\u00E4");
}

}  // namespace
}  // namespace tavix
