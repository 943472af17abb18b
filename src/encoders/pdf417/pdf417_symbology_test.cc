#include "encoders/pdf417/pdf417_symbology.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "base/large_integer.h"
#include "base/reed_solomon_decoder.h"
#include "base/utf.h"
#include "encoders/pdf417/macro_pdf417_symbology.h"
#include "symbology/pdf417_patterns.h"
#include "symbology/symbol_test_helpers.h"

namespace tavix {
namespace {

using testing::ElementsAreArray;

// A reader that knows of a perfect symbol what the standard says, and shares nothing with the encoder but the patterns
// of the codewords.
struct PlainReader {
  explicit PlainReader(const std::string& pattern) {
    const std::string start = "11111111010101000";
    const std::string stop = "111111101000101001";
    const size_t width = pattern.find('\n');
    const bool has_stop = pattern.compare(width - stop.size(), stop.size(), stop) == 0;
    IsTruncated = !has_stop;
    Columns = static_cast<int>((width - (has_stop ? stop.size() : 0)) / 17) - 3;
    Rows = static_cast<int>(pattern.size() / (width + 1));
    int facts[3] = {};
    std::vector<int> right_indicators;
    for (int row = 0; row < Rows; ++row) {
      const std::string modules = pattern.substr(row * (width + 1), width);
      EXPECT_EQ(modules.substr(0, 17), start);
      EXPECT_EQ(modules.substr(17 * (Columns + 2 + has_stop)), has_stop ? stop : "10000000000000000");
      std::vector<int> values;
      for (int i = 1; i <= Columns + 1 + has_stop; ++i) values.push_back(ReadCodeword(modules.substr(17 * i, 17), row));

      const int left = values.front() - row / 3 * 30;
      if (row < 3) facts[row] = left;
      EXPECT_EQ(left, facts[row % 3]);
      if (has_stop) {
        right_indicators.push_back(values.back() - row / 3 * 30);
        values.pop_back();
      }
      Codewords.insert(Codewords.end(), values.begin() + 1, values.end());
    }
    for (size_t row = 0; row < right_indicators.size(); ++row) {
      EXPECT_EQ(right_indicators[row], facts[(row + 2) % 3]);
    }
    EXPECT_EQ(facts[0] * 3 + facts[1] % 3 + 1, Rows);
    EXPECT_EQ(facts[2] + 1, Columns);
    Level = facts[1] / 3;
  }

  static int ReadCodeword(const std::string& modules, int row) {
    uint64_t widths = 0;
    for (char width : RunLengths(modules, '1')) widths = widths << 4 | (width - '0');
    const auto codeword = FindPdf417Codeword(widths);
    EXPECT_TRUE(codeword && codeword->Cluster == row % 3 * 3) << modules;
    return codeword ? codeword->Value : 0;
  }

  int CheckCount() const { return 2 << Level; }

  // What stands between the length and the error correction, without pads. Every second correction codeword can make up
  // for a wrong one.
  std::vector<int> ReadData() const {
    std::vector<int> damaged = Codewords;
    const size_t errors = CheckCount() / 2;
    for (size_t i = 0; i < errors; ++i) {
      int& codeword = damaged[i * damaged.size() / errors];
      codeword = (codeword + 1 + static_cast<int>(i)) % 929;
    }
    EXPECT_TRUE(PrimeReedSolomonDecoder(Gf929(), 1).Decode(damaged, CheckCount()));
    EXPECT_EQ(damaged, Codewords);

    EXPECT_EQ(Codewords[0], static_cast<int>(Codewords.size()) - CheckCount());
    std::vector<int> data(Codewords.begin() + 1, Codewords.end() - CheckCount());
    while (!data.empty() && data.back() == 900) data.pop_back();
    return data;
  }

  std::string ReadText() const {
    const std::vector<int> data = ReadData();
    std::string text;
    size_t start = 0;
    int mode = 900;
    while (start < data.size()) {
      if (data[start] >= 900) mode = data[start++];
      const size_t end = std::find_if(data.begin() + start, data.end(), [](int c) { return c >= 900; }) - data.begin();
      const std::vector<int> part(data.begin() + start, data.begin() + end);
      text += mode == 900 ? ReadCharacters(part) : mode == 902 ? ReadDigits(part) : ReadBytes(part, mode);
      start = end;
    }
    return text;
  }

  static std::string ReadCharacters(const std::vector<int>& codewords) {
    const std::string characters[] = {"ABCDEFGHIJKLMNOPQRSTUVWXYZ ", "abcdefghijklmnopqrstuvwxyz ",
                                      "0123456789&\r\t,:#-.$/+%*=^? ", ";<>@[\\]_`~!\r\t,:\n-.$/\"|*()?{}'"};
    // Where the values 25 to 29 lead, by submode; negative for one character.
    const int kAlpha = 0, kLower = 1, kMixed = 2, kPunctuation = 3, kStay = 9;
    const int changes[4][5] = {{kStay, kStay, kLower, kMixed, -kPunctuation},
                               {kStay, kStay, -4, kMixed, -kPunctuation},
                               {kPunctuation, kStay, kLower, kAlpha, -kPunctuation},
                               {kStay, kStay, kStay, kStay, kAlpha}};
    std::string text;
    int latched = kAlpha;
    int submode = kAlpha;
    for (int i = 0; i < 2 * static_cast<int>(codewords.size()); ++i) {
      const int value = i % 2 == 0 ? codewords[i / 2] / 30 : codewords[i / 2] % 30;
      const int change = value < 25 ? kStay : changes[submode][value - 25];
      if (change == kStay) {
        text += characters[submode].at(value);
        submode = latched;
      } else if (change < 0) {
        submode = -change % 4;
      } else {
        submode = latched = change;
      }
    }
    return text;
  }

  static std::string ReadDigits(const std::vector<int>& codewords) {
    std::string digits;
    for (size_t i = 0; i < codewords.size(); i += 15) {
      LargeInteger number;
      for (size_t j = i; j < std::min(i + 15, codewords.size()); ++j) number = number * 900 + codewords[j];
      digits += Utf16ToUtf8(number.ToString()).substr(1);
    }
    return digits;
  }

  static std::string ReadBytes(const std::vector<int>& codewords, int mode) {
    const size_t grouped = mode == 924 ? codewords.size() : codewords.empty() ? 0 : (codewords.size() - 1) / 5 * 5;
    std::string bytes;
    for (size_t i = 0; i < grouped; i += 5) {
      int64_t number = 0;
      for (size_t j = i; j < i + 5; ++j) number = number * 900 + codewords.at(j);
      for (int shift = 40; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    }
    for (size_t i = grouped; i < codewords.size(); ++i) bytes += static_cast<char>(codewords[i]);
    return bytes;
  }

  int Rows;
  int Columns;
  int Level;
  bool IsTruncated;
  std::vector<int> Codewords;
};

GeneratorContext With(Pdf417DataMode mode, int level = 0, int rows = 0, int columns = 0, float ratio = 0) {
  GeneratorContext context;
  context.SymbologyFlag = SymbologyType::Pdf417;
  context.Pdf417DataMode = mode;
  context.Pdf417ECL = static_cast<Pdf417ECL>(level);
  context.RowCount = rows;
  context.ColumnCount = columns;
  context.XYRatio = ratio;
  return context;
}

PlainReader Draw(const GeneratorContext& context, const std::u16string& text) {
  return PlainReader(Pdf417Symbology(context).Encode(text));
}

const std::string kDigits = "0123456789";

TEST(Pdf417, WritesTextAsTheWorkedExamplesDo) {
  constexpr auto kAuto = Pdf417DataMode::Auto, kText = Pdf417DataMode::Text, kByte = Pdf417DataMode::Byte,
                 kNumeric = Pdf417DataMode::Numeric;
  struct Case {
    Pdf417DataMode Mode;
    std::u16string Text;
    std::vector<int> Codewords;
  };
  const Case cases[] = {
      {kText, u"PDF417", {453, 178, 121, 239}},
      {kText, u"ABC", {1, 89}},
      {kText, u"Wow!!", {687, 442, 865, 310}},
      {kText, u" AB", {836, 868, 1}},
      {kText, u"a!!b", {810, 865, 310, 897, 59}},
      {kText, u"0123", {902, 11, 223}},
      {kText, u"  ", {901, 32, 32}},
      // What a mode lacks is written as bytes.
      {kText, u"A\u00E9B", {901, 65, 0xE9, 66}},
      {kText, u"\u4E2D!", {901, 0xE4, 0xB8, 0xAD, 33}},
      {kNumeric, u"0123", {902, 11, 223}},
      {kNumeric, u"1A", {901, 49, 65}},
      {kAuto, u"ABC", {901, 65, 66, 67}},
      {kAuto, u"\u00E9", {913, 233}},
      {kByte, {0, 153, 25, 167, 243, 197}, {924, 1, 2, 3, 4, 5}},
      {kByte, {0, 153, 25, 167, 243, 197, 7}, {901, 1, 2, 3, 4, 5, 7}},
      {kByte, u"~A", {901, 126, 65}},
      {kAuto, u"~A~065~300", {901, 1, 65, 51, 48, 48}},
      {kAuto, u"~12~~~", {901, 29, 50, 126, 126}},
  };
  for (const Case& c : cases) EXPECT_EQ(Draw(With(c.Mode), c.Text).ReadData(), c.Codewords) << Utf16ToUtf8(c.Text);
}

TEST(Pdf417, CorrectsErrorsAsTheWorkedExamplesDo) {
  EXPECT_THAT(Draw(With(Pdf417DataMode::Text, 1), u"PDF417").Codewords,
              ElementsAreArray({5, 453, 178, 121, 239, 452, 327, 657, 619}));
  EXPECT_THAT(Draw(With(Pdf417DataMode::Text, 2), u"ABC").Codewords,
              ElementsAreArray({3, 1, 89, 320, 141, 106, 119, 6, 4, 236, 485}));
}

TEST(Pdf417, EveryLevelFormAndModeReadsBack) {
  for (int level = 0; level <= 8; ++level) {
    for (bool is_truncated : {false, true}) {
      for (int columns : {0, 11, 30}) {
        const size_t length = 300 - 20 * level;
        struct Case {
          Pdf417DataMode Mode;
          std::string Text;
        };
        for (const Case& c : {Case{Pdf417DataMode::Auto, MakeText(length, AllBytes().substr(0, 126))},
                              Case{Pdf417DataMode::Byte, MakeText(length, AllBytes())},
                              Case{Pdf417DataMode::Text, MakeText(length, "Ab1!")},
                              Case{Pdf417DataMode::Numeric, MakeText(length, kDigits)}}) {
          GeneratorContext context = With(c.Mode, level, 0, columns, 2);
          context.Pdf417Truncated = is_truncated;
          const PlainReader reader = Draw(context, Latin1ToUtf16(c.Text));
          EXPECT_EQ(reader.Level, level);
          EXPECT_EQ(reader.IsTruncated, is_truncated);
          ASSERT_EQ(reader.ReadText(), c.Text) << level << " " << columns;
        }
      }
    }
  }
}

TEST(Pdf417, EveryMixtureOfCharactersReadsBackAsText) {
  const std::string characters = "ABCDabcd   0123&\r\t,:#-.$/+%*=^;<>@[\\]_`!\n\"|()?{}'";
  for (uint32_t seed = 0; seed < 5000; ++seed) {
    const std::string text = "x" + MakeText(1 + seed % 23, characters, seed);
    ASSERT_EQ(Draw(With(Pdf417DataMode::Text), Latin1ToUtf16(text)).ReadText(), text);
  }
}

TEST(Pdf417, ShapesTheSymbolAsAsked) {
  struct Case {
    int Codewords;  // with length and error correction
    int Rows, Columns;
    float Ratio;
    int ExpectedRows, ExpectedColumns;
  };
  const Case cases[] = {
      {11, 0, 0, 0, 11, 1},  {11, 0, 2, 0, 6, 2},     {11, 5, 4, 0, 5, 4},
      {4, 0, 30, 0, 3, 30},  {11, 90, 20, 0, 58, 16}, {11, 90, 30, 0, 32, 29},  // more than any symbol holds
      {51, 0, 0, 1, 17, 3},                                                     // 51 modules wide, 17 rows of three
      {200, 0, 0, 0, 90, 3}, {928, 0, 0, 0, 58, 16},
  };
  for (const Case& c : cases) {
    // Two capitals to a codeword.
    const std::u16string text(2 * (c.Codewords - 3), u'A');
    const PlainReader reader = Draw(With(Pdf417DataMode::Text, 0, c.Rows, c.Columns, c.Ratio), text);
    EXPECT_EQ(reader.Rows, c.ExpectedRows) << c.Codewords << " " << c.Rows << " " << c.Columns;
    EXPECT_EQ(reader.Columns, c.ExpectedColumns);
    EXPECT_EQ(reader.ReadText(), std::string(text.size(), 'A'));
  }
}

void ExpectRefused(const GeneratorContext& context, const std::u16string& text, const std::string& fault) {
  try {
    Draw(context, text);
    ADD_FAILURE() << "not refused: " << fault;
  } catch (const InvalidCodeException& failure) {
    EXPECT_THAT(failure.Message(), testing::HasSubstr(fault));
  }
}

TEST(Pdf417, HoldsAsMuchAsPublishedAndRefusesMore) {
  struct Case {
    Pdf417DataMode Mode;
    std::string Characters;
    size_t Longest;
  };
  for (const Case& c : {Case{Pdf417DataMode::Text, "ABCDEFGHIJKLMNOPQRSTUVWXYZ ", 1850},
                        Case{Pdf417DataMode::Byte, AllBytes(), 1108}, Case{Pdf417DataMode::Numeric, kDigits, 2710}}) {
    const std::string text = MakeText(c.Longest + 1, c.Characters);
    EXPECT_EQ(Draw(With(c.Mode), Latin1ToUtf16(text.substr(1))).ReadText(), text.substr(1));
    ExpectRefused(With(c.Mode), Latin1ToUtf16(text), "symbol holds");
  }
  ExpectRefused(With(Pdf417DataMode::Auto), std::u16string(100'000, u'a'), "100000 characters are too many");
}

TEST(Pdf417, RefusesDataThatTheAskedShapeLacksRoomFor) {
  const auto kText = Pdf417DataMode::Text;
  ExpectRefused(With(kText, 0, 3, 2), std::u16string(10, u'A'), "take 8 codewords; with RowCount 3 and ColumnCount 2");
  ExpectRefused(With(kText, 0, 0, 1), std::u16string(200, u'A'), "take 103 codewords");
  EXPECT_EQ(Draw(With(kText, 8), std::u16string(830, u'A')).Codewords.size(), 928u);
  ExpectRefused(With(kText, 8), std::u16string(832, u'A'), "929");

  EXPECT_THROW(Draw(With(kText, 9), u"A"), BarcodeException);
}

TEST(MacroPdf417, TellsTheSymbolsPlaceInItsSeries) {
  struct Case {
    int File, Segment, Count;
    std::vector<int> Block;
  };
  const Case cases[] = {
      {5, 0, 0, {928, 111, 100, 5, 922}},
      {17, 42, 3, {928, 111, 142, 17, 923, 1, 111, 103, 922}},
      {1234, 99998, 0, {928, 222, 198, 1, 234, 922}},
      {999, 0, 0, {928, 111, 100, 899, 100, 922}},
      {2147483647, 0, 0, {928, 111, 100, 2, 147, 483, 647, 922}},
      {-1, 0, 0, {}},
      {5, 99999, 0, {}},
  };
  for (const Case& c : cases) {
    GeneratorContext context = With(Pdf417DataMode::Text);
    context.SymbologyFlag = SymbologyType::MacroPdf417;
    context.MacroFileIndex = c.File;
    context.MacroSegmentIndex = c.Segment;
    context.MacroSegmentCount = c.Count;
    std::vector<int> expected = {453, 178, 121, 239};
    expected.insert(expected.end(), c.Block.begin(), c.Block.end());
    EXPECT_EQ(PlainReader(MacroPdf417Symbology(context).Encode(u"PDF417")).ReadData(), expected) << c.File;
  }
}

}  // namespace
}  // namespace tavix
