#include "base/string_helper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace tavix {
namespace {

using testing::ElementsAre;

TEST(StringHelper, JoinsSplitsAndReversesTexts) {
  const std::vector<std::u16string> texts = {u"a", u" ", u"b "};
  EXPECT_EQ(StringHelper::Join(texts, u", "), u"a,  , b ");
  EXPECT_EQ(StringHelper::Join(texts, u", ", true), u"a, b");
  EXPECT_EQ(StringHelper::Join({}, u","), u"");

  EXPECT_THAT(StringHelper::Split(u"a,,b", u","), ElementsAre(u"a", u"b"));
  EXPECT_THAT(StringHelper::Split(u"--a-b--", u"--"), ElementsAre(u"a-b"));
  EXPECT_THAT(StringHelper::Split(u"ab", u""), ElementsAre(u"ab"));
  EXPECT_THAT(StringHelper::Split(u"", u","), ElementsAre());

  EXPECT_EQ(StringHelper::Reverse(u"Nr. 5 \U0001F600é"), u"é\U0001F600 5 .rN");
  EXPECT_EQ(StringHelper::Reverse(u""), u"");
}

}  // namespace
}  // namespace tavix
