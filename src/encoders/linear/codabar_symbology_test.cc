#include "encoders/linear/codabar_symbology.h"

#include <gtest/gtest.h>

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
  EXPECT_EQ(read(u"A12-3$x"), u"A12-3$A");

  context.CodabarStartChar = CodabarChar::C;
  context.CodabarStopChar = CodabarChar::D;
  context.ShowStartCharAndStopChar = true;
  EXPECT_EQ(read(u"123"), u"C123D");
  EXPECT_EQ(ShownText<CodabarSymbology>(u"123", context), u"C123D");

  context.CodabarStopChar = CodabarChar(7);
  EXPECT_EQ(read(u"123"), u"C1237");
}

}  // namespace
}  // namespace tavix
