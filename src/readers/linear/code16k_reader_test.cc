#include "readers/linear/code16k_reader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "readers/linear/line_test_helpers.h"
#include "symbology/check_digits.h"
#include "symbology/code16k_patterns.h"

namespace tavix {
namespace {

// The rows of a symbol as they are reported, the lowest first. `values` come without the mode character and the check
// characters; the last row is filled up.
std::vector<ScanResult> ReadRows(int mode, std::vector<int> values) {
  const int rows = std::max(2, (static_cast<int>(values.size()) + 3 + 4) / 5);
  values.resize(5 * rows - 3, kCode16KPad);
  std::u16string symbol(1, static_cast<char16_t>(7 * (rows - 2) + mode));
  symbol.append(values.begin(), values.end());
  symbol += Code16KCheckDigit(symbol);

  std::vector<ScanResult> results;
  for (int row = rows; row >= 1; --row) {
    std::string widths = std::string(Code16KStartWidths(row)) + "1";
    for (char16_t value : symbol.substr(5 * (row - 1), 5)) widths += Code16KWidths(value);
    for (ScanResult& result : ReadLine(ReadCode16KRow, ToRuns(widths + std::string(Code16KStopWidths(row))))) {
      EXPECT_EQ(result.RowNumber, row);
      results.push_back(std::move(result));
    }
  }
  return results;
}

class Code16KReaderTest : public ::testing::Test {
 protected:
  std::u16string Assemble(const std::vector<ScanResult>& rows) const {
    std::optional<DecodedText> decoded = AssembleCode16K(context_, rows);
    return decoded ? decoded->Text : u"";
  }

  ScanContext context_{{GrayImage(1, 1)}, BarCodeReadType::Code16K};
};

TEST_F(Code16KReaderTest, AssemblesRowsInAnyOrder) {
  EXPECT_EQ(Assemble(ReadRows(1, std::vector<int>(20, 33))), std::u16string(20, u'A'));
  // All sixteen rows, digits in set C.
  EXPECT_EQ(Assemble(ReadRows(2, std::vector<int>(77, 12))).size(), 154u);
}

TEST_F(Code16KReaderTest, ReadsShiftedCharactersInTheirSet) {
  // In set A: two characters in set B, two in set C, back to set A.
  EXPECT_EQ(Assemble(ReadRows(0, {65, 104, 65, 66, 105, 12, 34, 65})), u"\u0001ab1234\u0001");
  // In set B: one character in set A. In set C: three in set B.
  EXPECT_EQ(Assemble(ReadRows(1, {65, 98, 65, 65, 99, 12, 106, 33, 34, 35, 34})), u"a\u0001a12ABC34");
}

TEST_F(Code16KReaderTest, NeedsEveryRowAndTheRowReadMostOften) {
  std::vector<ScanResult> rows = ReadRows(1, std::vector<int>(20, 33));
  std::vector<ScanResult> other = ReadRows(1, std::vector<int>(20, 34));
  rows[0].Votes.emplace();
  rows[0].Votes->Add(rows[0].Text);
  rows[0].Votes->Add(rows[0].Text);
  rows.insert(rows.begin(), other[0]);
  EXPECT_EQ(Assemble(rows), std::u16string(20, u'A'));

  rows.pop_back();
  EXPECT_EQ(Assemble(rows), u"");
  EXPECT_EQ(Assemble({}), u"");
}

}  // namespace
}  // namespace tavix
