#include "readers/datamatrix/cut_out_symbol.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

// Black lines on the left and below, modules of a single pixel that take turns above and on the right.
GrayImage DrawFinder(int side) {
  GrayImage picture(side, side, 255);
  for (int i = 0; i < side; ++i) {
    picture.Row(i)[0] = picture.Row(side - 1)[i] = 0;
    if (i % 2 == 0) picture.Row(0)[i] = picture.Row(side - 1 - i)[side - 1] = 0;
  }
  return picture;
}

TEST(CutOutSymbol, IsNoLargerThanSymbolsAre) {
  EXPECT_TRUE(IsCutOutSymbol(DrawFinder(10)));
  EXPECT_TRUE(IsCutOutSymbol(DrawFinder(144)));
  EXPECT_FALSE(IsCutOutSymbol(DrawFinder(146)));  // a texture, which may fill a giant picture
}

}  // namespace
}  // namespace tavix
