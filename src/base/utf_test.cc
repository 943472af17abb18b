#include "base/utf.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

TEST(Utf, ConvertsBothWays) {
  struct Case {
    std::string utf8;
    std::u16string utf16;
  };
  for (const Case& c : {Case{"", u""}, Case{"a", u"a"}, Case{"\xC3\xA8", u"\u00E8"}, Case{"\xE4\xB8\xAD", u"\u4E2D"},
                        Case{"\xF0\x9F\x98\x80!", u"\U0001F600!"}, Case{"\xEF\xB7\x90", u"\uFDD0"}}) {
    EXPECT_EQ(Utf8ToUtf16(c.utf8), c.utf16);
    EXPECT_EQ(Utf16ToUtf8(c.utf16), c.utf8);
    EXPECT_TRUE(IsValidUtf8(c.utf8));
  }
}

TEST(Utf, ReplacesEachFaultOnce) {
  struct Case {
    std::string utf8;
    std::u16string utf16;
  };
  for (const Case& c : {Case{"\x80", u"\uFFFD"},                                // no beginning
                        Case{"a\xE4\xB8", u"a\uFFFD"},                          // cut short
                        Case{"\xC0\xAF", u"\uFFFD\uFFFD"},                      // overlong
                        Case{"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},            // surrogate
                        Case{"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},  // above U+10FFFF
                        Case{"\xE4\xB8zz", u"\uFFFDzz"}}) {
    EXPECT_EQ(Utf8ToUtf16(c.utf8), c.utf16);
    EXPECT_FALSE(IsValidUtf8(c.utf8));
  }
  EXPECT_EQ(Utf16ToUtf8(std::u16string{u'x', char16_t(0xD800)}), "x\xEF\xBF\xBD");
}

}  // namespace
}  // namespace tavix
