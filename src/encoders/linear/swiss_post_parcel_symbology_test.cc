#include "encoders/linear/swiss_post_parcel_symbology.h"

#include <gtest/gtest.h>

#include "base/utf.h"
#include "encoders/common/encoder_test_helpers.h"

namespace tavix {
namespace {

TEST(SwissPostParcelSymbology, BringsNumbersIntoTheirForm) {
  struct Case {
    std::u16string Text, Encoded, Shown;
  };
  for (const Case& c : {
           Case{u"12345678", u"RR123456785CH", u"RR 123 456 785 CH"},
           {u"123456780", u"RR123456785CH", u"RR 123 456 785 CH"},
           {u"RR 123 456 785 CH", u"RR123456785CH", u"RR 123 456 785 CH"},
           {u"ra123456785ch", u"RA123456785CH", u"RA 123 456 785 CH"},
           {u"99.12.345678.90123456", u"991234567890123456", u"99.12.345678.90123456"},
           {u"1234567890", u"991234567890000000", u"99.12.345678.90000000"},
       }) {
    EXPECT_EQ(ShownText<SwissPostParcelSymbology>(c.Text), c.Shown);
    EXPECT_EQ(SwissPostParcelSymbology(GeneratorContext()).Encode(c.Text),
              Code128Symbology(GeneratorContext()).Encode(c.Encoded));
  }
}

TEST(SwissPostParcelSymbology, RefusesItemsOfOtherForms) {
  for (const char16_t* text : {u"CP 123 456 785 CH", u"RR123456785DE", u"98.01.123456.12345678"}) {
    ExpectRefused<SwissPostParcelSymbology>(text, Utf16ToUtf8(text));
  }
}

}  // namespace
}  // namespace tavix
