#include "encoders/linear/standard2of5_symbology.h"

#include <gtest/gtest.h>

#include "encoders/linear/iata2of5_symbology.h"
#include "encoders/linear/matrix2of5_symbology.h"
#include "encoders/linear/wide_narrow_test_helpers.h"

namespace tavix {
namespace {

TEST(Standard2of5Symbology, EachVariantHasItsOwnGuardsAndRuleForTheCheckDigit) {
  struct Case {
    std::string (*Draw)(const std::u16string&, CheckSumMode);
    CheckSumMode Mode;
    std::string Widths;
  };
  // 1 * 3 + 2 * 1 + 3 * 3 + 4 * 1 would weigh from the left; from the right it is 22: check digit 8.
  const std::string bars =
      "3111111131"
      "1131111131"
      "3131111111"
      "1111311131";
  const std::string bars_8 = "3111113111";
  const std::string modules =
      "311131"
      "131131"
      "331111"
      "113131";
  const std::string modules_8 = "311311";
  for (const Case& c : {Case{Draw<Standard2of5Symbology>, CheckSumMode::Standard, "313111" + bars + "31113"},
                        {Draw<Standard2of5Symbology>, CheckSumMode::Always, "313111" + bars + bars_8 + "31113"},
                        {Draw<Iata2of5Symbology>, CheckSumMode::Off, "1111" + bars + "311"},
                        {Draw<Iata2of5Symbology>, CheckSumMode::Standard, "1111" + bars + bars_8 + "311"},
                        {Draw<Matrix2of5Symbology>, CheckSumMode::Standard, "311111" + modules + "31111"},
                        {Draw<Matrix2of5Symbology>, CheckSumMode::Always, "311111" + modules + modules_8 + "31111"}}) {
    EXPECT_EQ(ReadWidths(c.Draw(u"12-34", c.Mode)), c.Widths);
  }
}

}  // namespace
}  // namespace tavix
