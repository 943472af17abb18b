#include "base/text_match.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

TEST(TextMatch, IgnoresLetterCase) {
  EXPECT_EQ(CompareIgnoreCase(u"DejaVu SANS", u"dejavu sans"), 0);
  EXPECT_EQ(CompareIgnoreCase(u"ÉCOLE Ж", u"école ж"), 0);
  EXPECT_LT(CompareIgnoreCase(u"Arial", u"arial narrow"), 0);
  EXPECT_GT(CompareIgnoreCase(u"b", u"A"), 0);
  EXPECT_LT(CompareIgnoreCase({}, u"A"), 0);
  EXPECT_GT(CompareIgnoreCase(u"A", {}), 0);
  EXPECT_EQ(CompareIgnoreCase({}, u""), 0);
  EXPECT_EQ(FoldCase(u"ÉCOLE Ж Straße"), FoldCase(u"école ж STRASSE"));
  EXPECT_EQ(FoldCase({}), u"");

  EXPECT_TRUE(ContainsIgnoreCase(u"Semibold Italic", u"BOLD"));
  EXPECT_FALSE(ContainsIgnoreCase(u"Ital", u"italic"));
}

}  // namespace
}  // namespace tavix
