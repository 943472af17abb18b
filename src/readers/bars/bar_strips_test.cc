#include "readers/bars/bar_strips.h"

#include <gmock/gmock.h>

#include "imaging/gray_image_ops.h"

namespace tavix {
namespace {

using ::testing::ElementsAre;

// Bars 2 and spaces 3 pixels wide behind a space of 10.
GrayImage MakeBars(int width, int height) {
  GrayImage image(width, height, 255);
  for (int y = 0; y < height; ++y) {
    for (int x = 10; x < width - 10; ++x) image.Row(y)[x] = (x - 10) % 5 < 2 ? 0 : 255;
  }
  return image;
}

TEST(BarStrips, SpreadsStripsAcrossTheBars) {
  struct Case {
    int height;
    std::vector<int> rows;
  };
  for (const Case& c : {Case{100, {6, 18, 30, 42, 54, 66, 78, 90}}, Case{30, {3, 10, 17, 24}}, Case{5, {1}}}) {
    std::vector<int> rows;
    for (const BarStrip& strip :
         SampleStrips(MakeBars(50, c.height), {0, 0, 50, c.height}, ScanDirection::Rows, {8, OtsuFilter})) {
      rows.push_back(strip.Area.Y + 1);
      EXPECT_THAT(strip.Pattern, ElementsAre(10, 2, 3, 2, 3, 2, 3, 2, 3, 2, 3, 2, 13));
      EXPECT_EQ(strip.Area.X, 10);
      EXPECT_EQ(strip.Area.Width, 27);
    }
    EXPECT_EQ(rows, c.rows);
  }
}

TEST(BarStrips, BeginAtTheSecondBarWithoutTheFirst) {
  const GrayImage upright = MakeBars(50, 50);
  const GrayImage level = GrayImageOps::Rotate90(upright);
  for (bool enlarge : {false, true}) {
    const StripStyle style{8, OtsuFilter, false, enlarge};
    const BarStrip row = SampleStrips(upright, {0, 0, 50, 50}, ScanDirection::Rows, style).at(0);
    const Rectangle right = DropFirstBar(row, ScanDirection::Rows).Area;
    EXPECT_EQ(right.X, row.Area.X + 5);
    EXPECT_EQ(right.Right(), row.Area.Right());
    const BarStrip column = SampleStrips(level, {0, 0, 50, 50}, ScanDirection::Columns, style).at(0);
    const Rectangle lower = DropFirstBar(column, ScanDirection::Columns).Area;
    EXPECT_EQ(lower.Y, column.Area.Y + 5);
    EXPECT_EQ(lower.Bottom(), column.Area.Bottom());
  }
}

TEST(BarStrips, SeesWhenBarsAreTooFine) {
  GrayImage fine(60, 40, 255);
  for (int y = 0; y < fine.Height; ++y) {
    for (int x = 0; x < fine.Width; x += 2 + x % 3) fine.Row(y)[x] = 0;
  }
  EXPECT_TRUE(HasFineBars(fine, ScanDirection::Rows));
  EXPECT_FALSE(HasFineBars(fine, ScanDirection::Columns));
  EXPECT_FALSE(HasFineBars(MakeBars(60, 40), ScanDirection::Rows));
}

}  // namespace
}  // namespace tavix
