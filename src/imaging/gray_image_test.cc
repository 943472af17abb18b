/*
 * Checks how a gray image walks lines, measures runs along them, finds thresholds, and refuses
 * impossible sizes and places. Small drawings give results that can be worked out by hand. Noise
 * with a fixed seed serves where two ways to one result are compared: counting by CountGrays
 * against a plain loop, and a frozen image against its unfrozen source.
 */
#include "imaging/gray_image.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "base/exception.h"

namespace tavix {
namespace {

using testing::ElementsAre;

// Rows of the given texts, one pixel a letter: '#' is 0, '+' 100, anything else 255.
GrayImage Draw(const std::vector<std::string>& rows) {
  // The first text sets the width, so there has to be at least one text and none may be shorter
  // than the first. The image starts out white, and the loops write just the darker letters.
  GrayImage image(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 255);
  for (int y = 0; y < image.Height; ++y) {
    for (int x = 0; x < image.Width; ++x) {
      if (rows[y][x] == '#') image.Row(y)[x] = 0;
      if (rows[y][x] == '+') image.Row(y)[x] = 100;
    }
  }
  return image;
}

TEST(GrayImage, WalksLinesFromEndToEnd) {
  GrayImage image(10, 10);
  struct Case {
    Point from, to;
    std::vector<Point> points;
  };
  for (const Case& c : {Case{{2, 3}, {2, 3}, {{2, 3}}},                          //
                        Case{{0, 0}, {3, 1}, {{0, 0}, {1, 0}, {2, 1}, {3, 1}}},  //
                        Case{{1, 3}, {0, 0}, {{1, 3}, {1, 2}, {0, 1}, {0, 0}}},  //
                        Case{{3, 3}, {1, 5}, {{3, 3}, {2, 4}, {1, 5}}},          //
                        Case{{8, -4}, {30, 0}, {{8, 0}, {9, 0}}}}) {
    // In the last case both ends are first moved to the nearest pixel of the image, (8, -4) to (8,
    // 0) and (30, 0) to (9, 0). The line as given comes near row 0 only far to the right of the
    // image.
    EXPECT_EQ(image.GetLinePoints(c.from, c.to), c.points) << c.from.X << ' ' << c.from.Y;
  }
}

TEST(GrayImage, MeasuresRunsOfDarkAndLight) {
  GrayImage image(std::vector<uint8_t>{10, 10, 200, 200, 200, 10}, 6);
  EXPECT_THAT(image.GetRunLengths({0, 0}, {5, 0}, 100), ElementsAre(2, 3, 1));
  // The lengths do not tell whether the first run is dark: here it is the light one, as the walk
  // starts at x = 4.
  EXPECT_THAT(image.GetRunLengths({4, 0}, {0, 0}, 100), ElementsAre(3, 2));
  // Dark means below the threshold. At 10 the pixels of value 10 count as light like those of 200,
  // and a single run is left.
  EXPECT_THAT(image.GetRunLengths({0, 0}, {5, 0}, 10), ElementsAre(6));
}

TEST(GrayImage, FindsThresholds) {
  // Two columns of 0 and 100, the rest white.
  GrayImage image = Draw({"#+  ", "#+  ", "#+  "});
  struct Case {
    Rectangle rectangle;
    int threshold;
  };
  // The divisions round down: (1 + 100) / 2 is 50, (2 + 255) / 2 is 128. A height or width of 0
  // stands for a line along the row or column, not for an empty area.
  for (const Case& c :
       {Case{{0, 0, 2, 3}, (1 + 100) / 2},                             // half 0, half 100
        Case{{2, 0, 2, 3}, (2 + 255) / 2},                             // nothing to part
        Case{{1, 0, 2, 2}, (101 + 255) / 2}, Case{{0, 0, 4, 0}, 101},  // the line of row 0, where the white outweighs
        Case{{1, 2, 0, 1}, 2}}) {                                      // column 1, all alike
    EXPECT_EQ(image.GetMiddleThresholdIn(c.rectangle), c.threshold) << c.rectangle.X << ' ' << c.rectangle.Width;
  }
  // Column 0 holds nothing but 0 and gives no threshold, while areas of 100 or 255 alone, as in
  // the cases above, still do.
  EXPECT_THROW(image.GetMiddleThresholdIn({0, 0, 1, 3}), ScanFailureException);
  EXPECT_THROW(image.GetMiddleThresholdIn({0, 0, 4, 4}), IndexOutOfRangeException);
  // The product of these sides does not fit 32 bits, so the bounds have to be checked before any
  // size is computed from them.
  EXPECT_THROW(image.GetMiddleThresholdIn({0, 0, 2'000'000'000, 2'000'000'000}), IndexOutOfRangeException);
  // A level line counts its whole row, a slanting one only its own pixels.
  EXPECT_EQ(image.GetLineThreshold({2, 0}, {3, 0}), 101);
  // The pixels (2, 0) and (3, 1) are both white; the 0 and 100 of their rows stay out of the
  // count.
  EXPECT_EQ(image.GetLineThreshold({2, 0}, {3, 1}), 2);
}

GrayImage Noise(int width, int height) {
  // The fixed seed gives the same picture in each run. Taking the remainder instead of a standard
  // distribution keeps it the same with other standard libraries too.
  std::mt19937 random(7);
  GrayImage image(width, height, kUnfilled);
  std::generate(image.Pixels.begin(), image.Pixels.end(), [&] { return static_cast<uint8_t>(random() % 256); });
  return image;
}

TEST(GrayHistogram, CountsEveryPixelOfARectangleOnce) {
  GrayImage image = Noise(131, 70);
  // The odd widths leave a remainder for a count that takes several pixels at a time, and the last
  // rectangle is a single column at the right edge.
  for (auto [x, y, width, height] : {Rectangle{0, 0, 131, 70}, Rectangle{3, 9, 101, 57}, Rectangle{130, 2, 1, 60}}) {
    GrayHistogram expected{};
    for (int row = y; row < y + height; ++row) {
      for (int column = x; column < x + width; ++column) ++expected[image.Row(row)[column]];
    }
    // The image's width is passed as the distance between rows, since a narrower rectangle's rows
    // do not follow each other in memory.
    EXPECT_EQ(CountGrays(image.Row(y) + x, width, height, image.Width), expected) << width;
  }
}

TEST(GrayImage, KeepsThresholdsOfRowsAndColumnsApartWhenFrozen) {
  GrayImage image = Noise(131, 70);
  GrayImage frozen = image.Clone();
  frozen.Freeze();
  for (int i = 0; i < 70; ++i) {
    // The ends alternate between a line along column i and one along row i, so a value kept for
    // one must not be returned for the other. Each end comes twice, to compare a repeated answer
    // as well.
    for (Point end : {Point{i, 5}, Point{5, i}, Point{i, 5}, Point{5, i}}) {
      EXPECT_EQ(frozen.GetLineThreshold({i, i}, end), image.GetLineThreshold({i, i}, end));
    }
  }
}

TEST(GrayImage, RefusesImpossibleSizesAndPixels) {
  EXPECT_THROW(GrayImage(-1, 5), ArgumentOutOfRangeException);
  EXPECT_THROW(GrayImage(2'000'000'000, 2'000'000'000), ArgumentOutOfRangeException);
  // The height is derived from the width, which cannot be done with a width of 0.
  EXPECT_THROW(GrayImage(std::vector<uint8_t>(12), 0), ArgumentException);
  // 12 pixels do not fill whole rows of 5.
  EXPECT_THROW(GrayImage(std::vector<uint8_t>(12), 5), ArgumentException);
  EXPECT_EQ(GrayImage(std::vector<uint8_t>(12), 4).Height, 3);
  GrayImage image(4, 3);
  EXPECT_THROW(image.GetPixel({4, 2}), IndexOutOfRangeException);
  EXPECT_THROW(image.GetPixel({0, -1}), IndexOutOfRangeException);
  EXPECT_EQ(image.GetPixelOrWhite(-1, 0), 255);
  EXPECT_EQ(image.GetPixelOrWhite(4, 0), 255);
  // An empty image has no pixel to which the ends of a line could be moved.
  EXPECT_THROW(GrayImage().GetLineThreshold({0, 0}, {1, 1}), IndexOutOfRangeException);
}

}  // namespace
}  // namespace tavix
