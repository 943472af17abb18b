#include "encoders/linear/code16k_symbology.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "encoders/common/encoder_test_helpers.h"
#include "symbology/code16k_patterns.h"
#include "symbology/symbol_test_helpers.h"

namespace tavix {
namespace {

GeneratorContext Settings() {
  GeneratorContext context;
  context.SymbologyFlag = SymbologyType::Code16K;
  context.TextPosition = TextPosition::Hidden;
  return context;
}

// The symbol values, the mode character first, read back from the bars. The check characters are tested and left out.
std::vector<int> ReadValues(const std::string& pattern) {
  const std::string ends[] = {"3211", "2221", "2122", "1411", "1132", "1231", "1114", "3112"};
  std::vector<int> values;
  int row = 0;
  for (size_t start = 0; start < pattern.size(); start += 71, ++row) {
    const std::string widths = RunLengths(pattern.substr(start, 70), '1');
    EXPECT_EQ(widths.substr(0, 5), ends[row % 8] + "1") << row;
    EXPECT_EQ(widths.substr(35), ends[(row < 8 ? row : row + 4) % 8]) << row;
    for (int i = 0; i < 5; ++i) {
      int value = 0;
      while (value < 107 && Code16KWidths(value) != widths.substr(5 + 6 * i, 6)) ++value;
      values.push_back(value);
    }
  }

  const int count = static_cast<int>(values.size());
  int first = 0;
  int second = 0;
  for (int i = 0; i < count - 1; ++i) {
    if (i < count - 2) first += (i + 2) * values[i];
    second += (i + 1) * values[i];
  }
  EXPECT_EQ(values[count - 2], first % 107);
  EXPECT_EQ(values[count - 1], second % 107);
  values.resize(count - 2);
  return values;
}

TEST(Code16K, WritesEachCharacterInTheSetThatHasIt) {
  struct Case {
    std::u16string Text;
    std::vector<int> Values;  // without pads
  };
  const Case cases[] = {
      {u"AB", {1, 33, 34}},
      {u"1234", {2, 12, 34}},
      {u"12345", {2, 12, 34, 100, 21}},
      {u"\x01", {0, 65}},
      {u"\x01 A\x02"
       "a\x7F",
       {0, 65, 0, 33, 66, 100, 65, 95}},
      {u"a\tB12\r1", {8, 65, 101, 73, 34, 99, 12, 101, 77, 17}},
  };
  for (const Case& c : cases) {
    std::vector<int> values = ReadValues(Code16KSymbology(Settings()).Encode(c.Text));
    EXPECT_EQ((values.size() + 2) % 5, 0u);
    EXPECT_GE(values.size(), 8u);
    while (values.back() == 103) values.pop_back();
    EXPECT_EQ(values, c.Values);
  }
}

TEST(Code16K, HasTwoToSixteenRows) {
  for (int rows = 2; rows <= 16; ++rows) {
    const std::vector<int> values = ReadValues(Code16KSymbology(Settings()).Encode(std::u16string(5 * rows - 3, u'x')));
    EXPECT_EQ(values.size(), 5u * rows - 2);
    EXPECT_EQ(values[0], 7 * (rows - 2) + 1);
  }
  ExpectRefused<Code16KSymbology>(std::u16string(78, u'x'), "takes 81 characters");
  ExpectRefused<Code16KSymbology>(u"caf\u00E9", "233");
  ExpectRefused<Code16KSymbology>(u"  ", "spaces");
}

TEST(Code16K, HasLinesAboveBetweenAndBelowItsRowsAtAnyResolution) {
  for (int dpi : {100, 300}) {
    GeneratorContext context = Settings();
    context.Data = u"AB";
    context.Resolution = {static_cast<float>(dpi), static_cast<float>(dpi)};
    context.Unit = GraphicsUnit::Inch;
    context.X = 0.02f;
    context.BarHeight = 2;  // too high for a row, which becomes 0.35 inch
    context.Margins = {0.5f, 0.5f, 0.5f, 0.5f};
    const canvas::Bitmap image = Code16KSymbology(context).Render();

    std::vector<int> lines;
    std::vector<int> long_lines;
    auto is_dark = [&](int y, int from, int to) {
      for (int x = from; x < to; ++x) {
        if (image.GetColor(x, y) != 0xFF000000) return false;
      }
      return true;
    };
    const int left = dpi / 2;
    const int right = image.Width() - left;
    for (int y = 0; y < image.Height(); ++y) {
      if (is_dark(y, left, right)) lines.push_back(y);
      if (is_dark(y, left - dpi / 5, right)) long_lines.push_back(y);
    }
    const int row_height = 35 * dpi / 100;
    EXPECT_EQ(lines, (std::vector<int>{left, left + row_height, left + 2 * row_height}));
    EXPECT_EQ(long_lines, (std::vector<int>{left, left + 2 * row_height}));
  }
}

}  // namespace
}  // namespace tavix
