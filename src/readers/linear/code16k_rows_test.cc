#include "readers/linear/code16k_rows.h"

#include <gtest/gtest.h>

#include <string>

namespace tavix {
namespace {

ScanResult MakeRow(int number, std::u16string text, int top, int votes) {
  ScanResult row(text, BarCodeReadType::Code16K);
  row.RowNumber = number;
  row.Points = {{100, top}, {240, top}, {240, top + 14}, {100, top + 14}};
  row.Votes.emplace();
  for (int i = 0; i < votes; ++i) row.Votes->Add(text);
  return row;
}

TEST(GroupCode16KRows, IsNotLedAstrayByAMixOfTwoRows) {
  // It seems to be another second row, in the place of the first one.
  const auto groups = GroupCode16KRows({MakeRow(1, u"first", 50, 6), MakeRow(2, u"mix", 50, 3),
                                        MakeRow(2, u"second", 68, 9), MakeRow(3, u"third", 86, 9)});
  ASSERT_EQ(groups.size(), 1u);
  ASSERT_EQ(groups[0].size(), 3u);
  EXPECT_EQ(groups[0][1].GetText(), u"second");
}

}  // namespace
}  // namespace tavix
