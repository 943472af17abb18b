#include "scanner/byte_text_decoder.h"

#include <gtest/gtest.h>

#include <string>

namespace tavix {
namespace {

using std::string_literals::operator""s;

TEST(DecodeByteText, TakesBytesForUnicodeOnlyWhenTheyLookLikeIt) {
  struct Case {
    std::u16string Text, Decoded;
  };
  const Case cases[] = {
      {u"", u""},
      {u"abc", u"abc"},
      {u"\u00C3\u00A9", u"\u00E9"},
      {u"\u00EF\u00BB\u00BFA", u"A"},
      {u"\u00FF\u00FEA\0\u0016\u0020"s, u"A\u2016"},
      {u"\u00FE\u00FF\0A"s, u"A"},
      {u"\u00FF\u00FEA\0B"s, u"\u00FF\u00FEA\0B"s},  // half a character too much
      {u"\u00C3\u00A9\u70B9", u"\u00C3\u00A9\u70B9"},
      {u"Gr\u00FC\u00DFe", u"Gr\u00FC\u00DFe"},
      {u"abc\u00C3", u"abc\u00C3"},
      {u"\u00C3\u00A9\u00C3", u"\u00C3\u00A9\u00C3"},  // the last character is cut short
      {u"\u00C0\u0080", u"\u00C0\u0080"},
  };
  for (const Case& c : cases) EXPECT_EQ(DecodeByteText(c.Text), c.Decoded);
}

}  // namespace
}  // namespace tavix
