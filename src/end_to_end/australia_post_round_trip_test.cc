#include <gtest/gtest.h>

#include "generator/symbology_factory.h"
#include "readers/postal/australia_post_decoder.h"

namespace tavix {
namespace {

// Callers can't draw these, so what the encoder writes is decoded at once.
TEST(PostalRoundTrip, AustraliaPostSymbolsOfAllFormatsAreDecoded) {
  struct Case {
    int Format;
    std::u16string Data;
    std::u16string Text;
  };
  for (const Case& c :
       {Case{11, u"39987520", u"1139987520"}, Case{92, u"00000000", u"9200000000"},
        Case{59, u"39987520Ab1 #", u"5939987520Ab1 #"}, Case{62, u"12345678Gate 9 AbC", u"6212345678Gate 9 AbC"}}) {
    GeneratorContext context;
    context.SymbologyFlag = SymbologyType::AustraliaPost;
    context.AustraliaPostFormatCode = c.Format;
    context.Data = c.Data;
    BarText bars;
    for (char element : SymbologyFactory::Create(context)->Encode(c.Data)) {
      if (element != '*') bars += element == '1' ? 'F' : element;
    }
    EXPECT_EQ(DecodeAustraliaPost(bars, /*customer_info_mode=*/0), c.Text);
  }
}

}  // namespace
}  // namespace tavix
