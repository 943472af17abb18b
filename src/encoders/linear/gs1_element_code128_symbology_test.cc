#include "encoders/linear/gs1_element_code128_symbology.h"

#include <gtest/gtest.h>

#include <vector>

#include "encoders/common/encoder_test_helpers.h"
#include "encoders/linear/code128_test_helpers.h"
#include "encoders/linear/ean14_symbology.h"
#include "encoders/linear/sscc18_symbology.h"

namespace tavix {
namespace {

TEST(Gs1ElementCode128Symbology, SeparatesElementsOfVariableLength) {
  auto encode = [](const std::u16string& text) {
    return ReadCode128(Gs1ElementCode128Symbology(GeneratorContext()).Encode(text));
  };
  EXPECT_EQ(encode(u"(10)AB(21)1"), (std::vector<int>{104, 102, 17, 16, 33, 34, 102, 18, 17, 17}));
  EXPECT_EQ(encode(u"(17)261231(10)A"), (std::vector<int>{105, 102, 100, 99, 17, 26, 12, 31, 10, 100, 33}));
}

TEST(Gs1ElementCode128Symbology, RefusesWhatGs1DoesNotDefine) {
  for (const char16_t* text : {u"ABC", u"01)12345678901231", u"(01", u"X(01)12345678901231"}) {
    ExpectRefused<Gs1ElementCode128Symbology>(text, "identifier in brackets");
  }
  ExpectRefused<Gs1ElementCode128Symbology>(u"(05)1", "(05)");
  ExpectRefused<Gs1ElementCode128Symbology>(u"(310)123456", "(310)");
  ExpectRefused<Gs1ElementCode128Symbology>(u"(310x)123456", "(310x)");
  ExpectRefused<Gs1ElementCode128Symbology>(u"(01)123", "'123'");
  ExpectRefused<Gs1ElementCode128Symbology>(u"(10)A(21)", "(21)");
  EXPECT_NO_THROW(Gs1ElementCode128Symbology(GeneratorContext()).Encode(u"(8020)" + std::u16string(25, u'1')));
  ExpectRefused<Gs1ElementCode128Symbology>(u"(8020)" + std::u16string(26, u'1'), "1 to 25 characters");
}

TEST(Ean14Symbology, TakesNumbersAsPeopleWriteThem) {
  for (const char16_t* text : {u"1234567890123", u"12345678901231", u"12345678901239", u"(01)12345678901231",
                               u"(01)1234567890123", u"0112345678901231", u"1 23 45678 90123 1"}) {
    EXPECT_EQ(ShownText<Ean14Symbology>(text), u"(01)12345678901231");
  }
  EXPECT_EQ(ShownText<Ean14Symbology>(u"5"), u"(01)50000000000005");
  EXPECT_EQ(ReadCode128(Ean14Symbology(GeneratorContext()).Encode(u"1234567890123")),
            (std::vector<int>{105, 102, 100, 99, 1, 12, 34, 56, 78, 90, 12, 31}));
}

TEST(Sscc18Symbology, TakesNumbersAsPeopleWriteThem) {
  for (const char16_t* text : {u"34012345123456789", u"340123451234567895", u"(00)340123451234567895",
                               u"0034012345123456789", u"00340123451234567895"}) {
    EXPECT_EQ(ShownText<Sscc18Symbology>(text), u"(00)340123451234567895");
  }
  EXPECT_EQ(ShownText<Sscc18Symbology>(u"1"), u"(00)000000000000000017");
  EXPECT_EQ(ShownText<Sscc18Symbology>(u"(00)1234567890123456"), u"(00)012345678901234560");
  ExpectRefused<Sscc18Symbology>(u"0134012345123456789", "0134012345123456789");
}

}  // namespace
}  // namespace tavix
