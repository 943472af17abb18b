#include <gmock/gmock.h>

#include "exports/marshalling.h"
#include "exports/call_test_helpers.h"
#include "tavix/regex.h"
#include "tavix/time_span.h"
#include "values/regex_match.h"

namespace tavix {
namespace {

// No function makes an evaluator: a program gets one from whoever extends the library.
TEST(MatchEvaluators, ReplaceMatches) {
  int calls = 0;
  TavixHandle counter = ValueToPtr(MatchEvaluator{
      [&](const Match& match) { return u"<" + std::u16string(match.Value()) + char16_t(u'0' + ++calls) + u">"; }});
  TavixHandle digit = Regex_CreateRegexP("\\d", NoError()), from_right = Regex_CreateRegexPO("\\d", 64, NoError());
  TavixHandle timeout = TimeSpan_FromSeconds(10, NoError());
  const char* text = "7a89";
  auto replaced = [&](char* result) {
    calls = 0;
    return Take(result);
  };
  EXPECT_EQ(replaced(Regex_ReplaceIE(digit, text, counter, NoError())), "<71>a<82><93>");
  EXPECT_EQ(replaced(Regex_ReplaceIE(from_right, text, counter, NoError())), "<73>a<82><91>");
  EXPECT_EQ(replaced(Regex_ReplaceIEC(digit, text, counter, 2, NoError())), "<71>a<82>9");
  EXPECT_EQ(replaced(Regex_ReplaceIECS(digit, text, counter, -1, 1, NoError())), "7a<81><92>");
  EXPECT_EQ(replaced(Regex_ReplaceIPE(0, text, "a", counter, NoError())), "7<a1>89");
  EXPECT_EQ(replaced(Regex_ReplaceIPEO(digit, text, "A", counter, 1, NoError())), "7<a1>89");
  EXPECT_EQ(replaced(Regex_ReplaceIPEOM(0, text, "A", counter, 0, timeout, NoError())), text);

  TavixHandle failing =
      ValueToPtr(MatchEvaluator{[](const Match&) -> std::u16string { throw InvalidOperationException("No text."); }});
  EXPECT_THAT(FailureOf([&](char** e) { Regex_ReplaceIE(digit, text, failing, e); }),
              ::testing::StartsWith("No text."));
  EXPECT_EQ(Take(Regex_ReplaceIE(digit, "a", failing, NoError())), "a");
}

}  // namespace
}  // namespace tavix
