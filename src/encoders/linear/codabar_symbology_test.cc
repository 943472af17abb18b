#include "encoders/linear/codabar_symbology.h"

#include <gtest/gtest.h>

#include "base/utf.h"
#include "encoders/common/encoder_test_helpers.h"
#include "encoders/linear/wide_narrow_test_helpers.h"
#include "symbology/codabar_patterns.h"

namespace tavix {
namespace {

TEST(CodabarSymbology, StartsAndStopsWithTheLettersOfTheSettings) {
  GeneratorContext context;
  const auto read = [&](const std::u16string& text) {
    return ReadSpacedCharacters(CodabarSymbology(context).Encode(text), kCodabarCharacters, kCodabarWidths);
  };
  EXPECT_EQ(read(u"12-3$:/.+"), u"A12-3$:/.+A");
  EXPECT_EQ(read(u"a123A"), u"A123A");

  context.CodabarStartChar = CodabarChar::C;
  context.CodabarStopChar = CodabarChar::D;
  context.ShowStartCharAndStopChar = true;
  EXPECT_EQ(read(u"123"), u"C123D");
  EXPECT_EQ(ShownText<CodabarSymbology>(u"123", context), u"C123D");

  context.CodabarStopChar = CodabarChar{'b'};
  EXPECT_EQ(read(u"123"), u"C123B");
  // A typed letter that is not drawn would be missing in a scan.
  for (const char16_t* text : {u"A123B", u"C123", u"C"})
    EXPECT_THROW(read(text), BarcodeException) << Utf16ToUtf8(text);
  for (int letter : {0, 7, int{'E'}}) {
    context.CodabarStopChar = CodabarChar(letter);
    EXPECT_THROW(read(u"123"), BarcodeException) << letter;
  }
}

}  // namespace
}  // namespace tavix
