#include "readers/common/eci_charsets.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

TEST(EciCharsets, ConvertsBytesOfTheAnnouncedSet) {
  struct Case {
    int number;
    std::string bytes;
    std::u16string text;
  };
  for (const Case& c : {
           Case{2, "\x80\xE1", u"\u00C7\u00DF"},  // code page 437
           Case{3, "\xE4", u"\u00E4"},
           Case{12, "\xBD", u"\u2015"},
           Case{18, "\xA4\xAA", u"\u20AC\u0218"},
           Case{20, "\x93\xFA\x96\x7B\x93", u"\u65E5\u672C\uFFFD"},
           Case{26, "\xE2\x82\xAC\xFF", u"\u20AC\uFFFD"},
           Case{899, "ab", u"\\000899ab"},
       }) {
    EXPECT_EQ(EciCharsets::Decode(c.number, c.bytes), c.text) << c.number;
  }
}

TEST(EciCharsets, KeepsAsciiInSetsThatContainIt) {
  std::string ascii;
  for (char character = 0; character < 127; ++character) ascii += character;
  ascii += '\x7F';
  for (int number : {0, 2, 3, 13, 18, 20, 21, 26, 27, 28, 29, 30}) {
    EXPECT_EQ(EciCharsets::Decode(number, ascii), std::u16string(ascii.begin(), ascii.end())) << number;
  }
}

}  // namespace
}  // namespace tavix
