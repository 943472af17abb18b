#include "encoders/linear/msi_symbology.h"

#include <gtest/gtest.h>

#include "encoders/linear/wide_narrow_test_helpers.h"

namespace tavix {
namespace {

TEST(MsiSymbology, DrawsFourBitsADigit) {
  EXPECT_EQ(Draw<MsiSymbology>(u"1-9"),
            "110"
            "100100100110"
            "110100100110"
            "1001");
  // 1234567 has the check digit 4; any length has one.
  EXPECT_TRUE(Draw<MsiSymbology>(u"1234567", CheckSumMode::Always)
                  .ends_with("100110100100"
                             "1001"));
  EXPECT_EQ(Draw<MsiSymbology>(std::u16string(50, u'7'), CheckSumMode::Always).size(), 3 + 51 * 12 + 4);
}

}  // namespace
}  // namespace tavix
