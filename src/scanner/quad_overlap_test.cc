#include "scanner/quad_overlap.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

using Corners = std::vector<Point>;

Corners Box(int32_t left, int32_t top, int32_t right, int32_t bottom) {
  return {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
}

TEST(QuadsOverlap, HoldsForCrossingTouchingAndNestedResults) {
  struct Case {
    const char* name;
    Corners a, b;
    bool overlap;
  };
  Corners square = Box(0, 0, 10, 10);
  for (const Case& c :
       {Case{"apart", square, Box(20, 0, 30, 10), false}, Case{"shared edge", square, Box(10, 0, 20, 10), true},
        Case{"nested", Box(-50, -50, 50, 50), square, true}, Case{"crossing", Box(-5, 4, 15, 6), square, true},
        Case{"equal and flat", Box(0, 5, 10, 5), Box(0, 5, 10, 5), true},
        Case{"flat, in a row", Box(0, 5, 10, 5), Box(11, 5, 20, 5), false},
        Case{"a tilted one around a corner", square, {{9, -6}, {20, 5}, {18, 7}, {7, -4}}, false},
        // Inside only as long as the corners keep their order around the symbol.
        Case{"nested in a tilted one", {{0, -1}, {100, 49}, {90, 69}, {-10, 19}}, Box(45, 27, 50, 31), true},
        Case{"huge", Box(-2'000'000'000, 0, 2'000'000'000, 10), Box(50, 5, 60, 20), true}}) {
    EXPECT_EQ(QuadsOverlap(c.a, c.b), c.overlap) << c.name;
    EXPECT_EQ(QuadsOverlap(c.b, c.a), c.overlap) << c.name;
  }
}

}  // namespace
}  // namespace tavix
