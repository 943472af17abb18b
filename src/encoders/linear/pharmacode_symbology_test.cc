#include "encoders/linear/pharmacode_symbology.h"

#include <gtest/gtest.h>

#include "encoders/common/encoder_test_helpers.h"
#include "encoders/linear/wide_narrow_test_helpers.h"

namespace tavix {
namespace {

TEST(PharmacodeSymbology, DrawsTheNumberInNarrowAndWideBars) {
  EXPECT_EQ(Draw<PharmacodeSymbology>(u"3"), "131");
  EXPECT_EQ(Draw<PharmacodeSymbology>(u" +0004 "), "132");
  EXPECT_EQ(Draw<PharmacodeSymbology>(u"131070"), "2323232323232323232323232323232");
  EXPECT_EQ(ShownText<PharmacodeSymbology>(u" +0004 "), u"0004");
  for (const char16_t* text : {u"", u" ", u"2", u"131071", u"99999999999999999999", u"-5", u"1 5", u"12a"}) {
    ExpectRefused<PharmacodeSymbology>(text, "3 to 131070");
  }
}

TEST(PharmacodeSymbology, BarsAreAtLeastSixMillimetersHigh) {
  GeneratorContext context;
  context.Data = u"1234";
  context.Margins = {0, 0, 0, 0};
  context.TextPosition = TextPosition::Hidden;
  context.Resolution = {254, 254};
  for (auto [height, pixels] : {std::pair{5.0f, 60}, {10.0f, 100}}) {
    context.BarHeight = height;
    EXPECT_EQ(PharmacodeSymbology(context).Render().Height(), pixels);
  }
}

}  // namespace
}  // namespace tavix
