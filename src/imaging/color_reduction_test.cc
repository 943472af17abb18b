#include "imaging/color_reduction.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace tavix {
namespace {

canvas::Bitmap Row(const std::vector<uint32_t>& colors) {
  canvas::Bitmap bitmap(static_cast<int>(colors.size()), 1);
  for (int x = 0; x < bitmap.Width(); ++x) bitmap.SetColor(x, 0, colors[x]);
  return bitmap;
}

// One character a pixel: # for black, a space for white, ? for any other.
std::string Show(const canvas::Bitmap& row) {
  std::string text;
  for (int x = 0; x < row.Width(); ++x) {
    const uint32_t color = row.GetColor(x, 0);
    text += color == 0xFF000000 ? '#' : color == 0xFFFFFFFF ? ' ' : '?';
  }
  return text;
}

TEST(ColorReduction, PaintsDarkColorsBlackAndTheOthersWhite) {
  struct Case {
    const char* What;
    std::vector<uint32_t> Colors;
    int PaletteSize;
    const char* Expected;
  };
  const uint32_t black = 0xFF000000, white = 0xFFFFFFFF, yellow = 0xFFFFFF00, blue = 0xFF000080, red = 0xFFC00000;
  for (const Case& c : {
           Case{"blue on yellow", {yellow, blue, blue, yellow, blue, yellow}, 5, " ## # "},
           Case{"red on nothing", {0, red, 0, red, red, 0}, 5, " # ## "},
           Case{"dark colors beside a joined branch", {0xFF006040, 0xFF00C0FF, 0xFF006060, 0xFF20A0A0}, 2, "# # "},
           Case{"gray just below the middle", {black, 0xFF737373, white}, 5, "## "},
           Case{"gray in the middle", {black, 0xFF747474, white}, 5, "#  "},
           Case{"more colors than there is room for", {black, 0xFF202020, white, white, black}, 2, "##  #"},
           Case{"rare colors join", {white, white, white, 0xFF202020, blue, 0xFF0000FF, black, black}, 3, "   #####"},
       }) {
    canvas::Bitmap row = Row(c.Colors);
    EXPECT_TRUE(ReduceToBlackAndWhite(row, c.PaletteSize)) << c.What;
    EXPECT_EQ(Show(row), c.Expected) << c.What;
  }
}

TEST(ColorReduction, LeavesAPictureWithNothingToPart) {
  canvas::Bitmap plain = Row({0xFF000010, 0xFF000010});
  EXPECT_FALSE(ReduceToBlackAndWhite(plain));
  EXPECT_EQ(Show(plain), "??");
  canvas::Bitmap row = Row({0xFF336699, 0xFFFFFF00});
  EXPECT_FALSE(ReduceToBlackAndWhite(row, 1));
  EXPECT_EQ(Show(row), "??");
  canvas::Bitmap large(2001, 1000);
  large.SetColor(0, 0, 0xFF336699);
  EXPECT_FALSE(ReduceToBlackAndWhite(large));
  EXPECT_EQ(large.GetColor(0, 0), 0xFF336699);
}

}  // namespace
}  // namespace tavix
