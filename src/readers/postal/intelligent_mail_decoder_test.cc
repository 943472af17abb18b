#include "readers/postal/intelligent_mail_decoder.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

struct PublishedExample {
  BarText Bars;
  std::u16string Text;
};
// Those that the post publishes.
const PublishedExample kPublishedExamples[] = {
    {"ATTFATTDTTADTAATTDTDTATTDAFDDFADFDFTFFFFFTATFAAAATDFFTDAADFTFDTDT", u"01234567094987654321"},
    {"DTTAFADDTTFTDTFTFDTDDADADAFADFATDDFTAAAFDTTADFAAATDFDTDFADDDTDFFT", u"0123456709498765432101234"},
    {"ADFTTAFDTTTTFATTADTAAATFTFTATDAAAFDDADATATDTDTTDFDTDATADADTDFFTFA", u"01234567094987654321012345678"},
    {"AADTFFDFTDADTAADAATFDTDDAAADDTDTTDAFADADDDTFFFDDTTTADFAAADFTDAADA", u"0123456709498765432101234567891"},
};

TEST(IntelligentMailDecoder, ReadsThePublishedExamples) {
  for (const PublishedExample& example : kPublishedExamples) {
    EXPECT_EQ(DecodeIntelligentMail(example.Bars), example.Text);
    EXPECT_EQ(DecodeIntelligentMail(TurnBars(example.Bars)), std::nullopt);
  }
}

TEST(IntelligentMailDecoder, OneWrongBarIsNoticed) {
  for (const PublishedExample& example : kPublishedExamples) {
    for (size_t i = 0; i < example.Bars.size(); ++i) {
      for (char other : {'F', 'A', 'D', 'T'}) {
        if (other == example.Bars[i]) continue;
        BarText damaged = example.Bars;
        damaged[i] = other;
        EXPECT_EQ(DecodeIntelligentMail(damaged), std::nullopt) << damaged;
      }
    }
  }
  EXPECT_EQ(DecodeIntelligentMail(kPublishedExamples[0].Bars.substr(1)), std::nullopt);
}

}  // namespace
}  // namespace tavix
