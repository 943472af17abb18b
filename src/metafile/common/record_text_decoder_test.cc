#include "metafile/common/record_text_decoder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace tavix {
namespace {

// What the user's language is gets asked once, by whichever test comes first.
[[maybe_unused]] const int plain_locale = setenv("LC_ALL", "C", 1);

constexpr int32_t kAnsi = 0, kSymbol = 2, kShiftJis = 128, kGreek = 161, kUnknown = 99;

std::u16string Decode(int32_t character_set, std::vector<uint8_t> bytes) {
  return RecordTextDecoder(character_set).DecodeText(bytes);
}

TEST(RecordTextDecoder, DecodesByTheCharacterSetOfTheFont) {
  EXPECT_EQ(Decode(kAnsi, {0x80, 0xE4}), u"€ä");
  EXPECT_EQ(Decode(kUnknown, {0x80, 0xE4}), u"€ä");
  EXPECT_EQ(Decode(kSymbol, {0x41, 0xB7}), u"\uF041\uF0B7");
  EXPECT_EQ(Decode(kGreek, {0xE1, 0xE2}), u"αβ");
  EXPECT_EQ(Decode(kShiftJis, {0x93, 0xFA, 0x41}), u"日A");
}

TEST(RecordTextDecoder, TakesTextsOfAWrongSetAsWesternOnes) { EXPECT_EQ(Decode(kShiftJis, {0x41, 0xFC}), u"Aü"); }

TEST(RecordTextDecoder, CountsTheBytesOfCharacters) {
  EXPECT_EQ(RecordTextDecoder(kShiftJis).GetByteCounts(u"日A"), (std::vector<int>{2, 1}));
  EXPECT_EQ(RecordTextDecoder(kSymbol).GetByteCounts(u"\uF041\uF0B7"), (std::vector<int>{1, 1}));
}

}  // namespace
}  // namespace tavix
