#include "encoders/linear/australian_poste_parcel_symbology.h"

#include <gtest/gtest.h>

#include "encoders/common/encoder_test_helpers.h"
#include "symbology/parcel_texts.h"

namespace tavix {
namespace {

TEST(AustralianPosteParcelSymbology, DrawsAllFieldsAndShowsTheArticle) {
  const std::u16string prefix(kEparcelPrefix), marker(kEparcelMarker);
  const std::u16string text = prefix + u"12345" + u"A1C" + u"1234567890123" + marker + u"0001";
  EXPECT_EQ(ShownText<AustralianPosteParcelSymbology>(text), u"AP Article Id: A1C1234567890123");
  EXPECT_EQ(AustralianPosteParcelSymbology(GeneratorContext()).Encode(text),
            Code128Symbology(GeneratorContext()).Encode(text));

  ExpectRefused<AustralianPosteParcelSymbology>(text + u"1", "30");
  ExpectRefused<AustralianPosteParcelSymbology>(prefix + u"12345" + u"a1C" + u"1234567890123" + marker + u"000X",
                                                "capital letters at character 9");
  ExpectRefused<AustralianPosteParcelSymbology>(prefix + u"12345" + u"A1C" + u"1234567890123" + u"?0001",
                                                "at character 25");
}

}  // namespace
}  // namespace tavix
