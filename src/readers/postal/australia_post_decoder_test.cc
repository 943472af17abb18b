#include "readers/postal/australia_post_decoder.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

constexpr int32_t kCharacters = 0, kDigits = 1, kBars = 2;

const BarText kStandard = "ATFAFAAFTFTFDDDAADFDFFTTFDADATAFTFDAT";

TEST(AustraliaPostDecoder, ReadsEveryFormat) {
  struct Case {
    BarText Bars;
    int32_t CustomerInfoMode;
    std::u16string Text;
  };
  const BarText letters = "ATADTFAFTFTFDDDAADFDFFFFFFTFTFFFFTFATTFTAADDFFDFADAT";  // A, b, 1, space, #
  const BarText digits = "ATDFFDAFTFTFDDDAADFDFFFAFDTTTTTTTTTTTTTTTTTTTTTTTTTTTFAADFDDDFDFDAT";
  const Case cases[] = {
      {kStandard, kBars, u"1139987520"},          {letters, kBars, u"59399875200000303000030133"},
      {letters, kCharacters, u"5939987520Ab1 #"}, {digits, kBars, u"62399875200102" + std::u16string(27, u'3')},
      {digits, kDigits, u"623998752012"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(DecodeAustraliaPost(c.Bars, c.CustomerInfoMode), c.Text);
    EXPECT_EQ(DecodeAustraliaPost(TurnBars(c.Bars), c.CustomerInfoMode), std::nullopt);
  }
}

TEST(AustraliaPostDecoder, CorrectsTwoDamagedSymbols) {
  auto damage = [](BarText& bars, size_t symbol) {
    for (size_t i = 2 + 3 * symbol; i < 5 + 3 * symbol; ++i) bars[i] = bars[i] == 'F' ? 'T' : 'F';
  };
  for (size_t first = 0; first < 11; ++first) {
    for (size_t second = first + 1; second < 11; ++second) {
      BarText bars = kStandard;
      damage(bars, first);
      damage(bars, second);
      EXPECT_EQ(DecodeAustraliaPost(bars, kBars), u"1139987520") << first << ' ' << second;
    }
  }
  BarText bars = kStandard;
  for (size_t symbol : {1, 4, 7, 9}) damage(bars, symbol);
  EXPECT_EQ(DecodeAustraliaPost(bars, kBars), std::nullopt);
  EXPECT_EQ(DecodeAustraliaPost(kStandard.substr(1), kBars), std::nullopt);
  EXPECT_EQ(DecodeAustraliaPost({}, kBars), std::nullopt);
}

}  // namespace
}  // namespace tavix
