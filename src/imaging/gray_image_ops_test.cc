/*
 * Checks the image operations, the pyramid and the resizer on pictures small enough to work out by
 * hand. FromRows takes pixels written out row by row, MakeImage a formula for the value at x and
 * y. Blur and dilation are instead compared with a plain reference built pixel by pixel from the
 * window helpers, and the doubling of a cut-out part with the doubling of the whole picture.
 * Rectangles are given as x, y, width and height.
 */
#include "imaging/gray_image_ops.h"

#include <gmock/gmock.h>

#include <numbers>

#include "imaging/image_pyramid.h"
#include "imaging/image_resizer.h"
#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

using testing::Each;
using testing::ElementsAre;

// The height follows from the number of pixels, which therefore has to be a multiple of the width.
GrayImage FromRows(int width, std::vector<uint8_t> pixels) { return GrayImage(pixels, width); }

TEST(GrayImageOps, CutsAndBorders) {
  GrayImage image = FromRows(3, {1, 2, 3, 4, 5, 6});
  EXPECT_THAT(GrayImageOps::Crop(image, {1, 0, 2, 2}).Pixels, ElementsAre(2, 3, 5, 6));
  // Columns 1 to 3 are asked for, but the last one is 2.
  EXPECT_THROW(GrayImageOps::Crop(image, {1, 0, 3, 1}), ArgumentException);
  EXPECT_THROW(GrayImageOps::Crop(image, {0, -1, 1, 1}), ArgumentException);
  // 1 + INT32_MAX does not fit an int, so a bounds check that adds x and width would overflow
  // instead of refusing.
  EXPECT_THROW(GrayImageOps::Crop(image, {1, 0, INT32_MAX, 1}), ArgumentException);
  // A border of 1 adds two to both sides: 2 x 1 pixels become 4 x 3.
  EXPECT_THAT(GrayImageOps::AddBorder(FromRows(2, {7, 8}), 1, 9).Pixels,
              ElementsAre(9, 9, 9, 9, 9, 7, 8, 9, 9, 9, 9, 9));

  GrayImage ten(10, 10);
  EXPECT_EQ(GrayImageOps::ClipRectangle(ten, {-5, -5, 20, 20}), (Rectangle{0, 0, 10, 10}));
  // The left edge stays at 15 while the right edge is cut from 20 to 10, hence the width of 10 -
  // 15 = -5.
  EXPECT_EQ(GrayImageOps::ClipRectangle(ten, {15, 0, 5, 5}), (Rectangle{15, 0, -5, 5}));
}

TEST(GrayImageOps, Reduces) {
  GrayImage image = MakeImage(5, 5, [](int x, int y) { return 10 * y + x; });
  // 5 pixels in steps of 2 give 3 a side, taken from columns and rows 0, 2 and 4.
  EXPECT_THAT(GrayImageOps::Subsample(image, 2).Pixels, ElementsAre(0, 2, 4, 20, 22, 24, 40, 42, 44));
  // (0 + 1 + 10 + 11) / 4 = 5.5, (4 + 14) / 2 = 9 ... and the last pixel alone.
  EXPECT_THAT(GrayImageOps::DownsampleBlockMean(image, 2).Pixels, ElementsAre(5, 7, 9, 25, 27, 29, 40, 42, 44));
}

TEST(GrayImageOps, InvertsGrays) {
  EXPECT_THAT(GrayImageOps::Invert(FromRows(3, {0, 100, 255})).Pixels, ElementsAre(255, 155, 0));
}

TEST(ImagePyramid, MakesALevelOnce) {
  // The upper left quarter has columns of 0 and 10 in turn, so that averaging shows in the smaller
  // levels.
  GrayImage image = MakeImage(200, 160, [](int x, int y) { return x < 100 && y < 80 ? 10 * (x % 2) : 200; });
  ImagePyramid pyramid(image);
  EXPECT_EQ(pyramid.Count(), 3);
  // Addresses are compared, not pixels: level 0 is the given image itself, not a copy, so the
  // image has to outlive the pyramid.
  EXPECT_EQ(&pyramid.Get(0), &image);
  EXPECT_EQ(pyramid.Get(2).Width, 50);
  // The first halving mixes 0 and 10 into 5; the second finds nothing but 5 there and leaves it.
  EXPECT_EQ(pyramid.Get(2).Row(1)[1], 5);
  EXPECT_EQ(&pyramid.Get(1), &pyramid.Get(1));
  EXPECT_EQ(&pyramid.GetDark(1), &pyramid.GetDark(1));
  EXPECT_EQ(pyramid.FindLevel(5), 0);
  EXPECT_EQ(pyramid.FindLevel(100), 2);
  // Scaled back up by 2, the result spans 10 to 36 and 10 to 28, so it still covers the source,
  // which ends at 35 and 25.
  EXPECT_EQ(ImagePyramid::ScaleRectangle({10, 10, 25, 15}, 2), (Rectangle{5, 5, 13, 9}));
}

TEST(GrayImageOps, Turns) {
  GrayImage image = FromRows(3, {'a', 'b', 'c', 'd', 'e', 'f'});
  // The last column, c and f, becomes the top row.
  EXPECT_THAT(GrayImageOps::Rotate90(image).Pixels, ElementsAre('c', 'f', 'b', 'e', 'a', 'd'));

  // A quarter turn around the top left corner leaves the frame to the left or upwards; the offset brings it back.
  double quarter = std::numbers::pi / 2;
  // Pixel (u, v) of the result comes from (v, 1 - u) of the source, the 1 being the offset: (0, 0)
  // takes 'd' from (0, 1), and (1, 0) takes 'a' from (0, 0).
  EXPECT_THAT(GrayImageOps::Rotate(image, 2, 3, {0, 1}, quarter, '.', true).Pixels,
              ElementsAre('d', 'a', 'e', 'b', 'f', 'c'));
  // Here (u, v) comes from (2 - v, u), which gives the same picture as Rotate90.
  EXPECT_THAT(GrayImageOps::Rotate(image, 2, 3, {2, 0}, quarter, '.', false).Pixels,
              ElementsAre('c', 'f', 'b', 'e', 'a', 'd'));
  // Without a turn, a frame one pixel wider and higher than the source shows the fill value in its
  // last column and row.
  EXPECT_THAT(GrayImageOps::Rotate(image, 4, 3, {0, 0}, 0, '.', true).Pixels,
              ElementsAre('a', 'b', 'c', '.', 'd', 'e', 'f', '.', '.', '.', '.', '.'));
}

TEST(GrayImageOps, BlursAndDilatesLikeTheirWindows) {
  for (const GrayImage& image : RandomImages()) {
    for (int radius : {1, 3, 50}) {
      GrayImage blurred = MakeImage(image.Width, image.Height, [&](int x, int y) {
        // Adding a half before the cast rounds to the nearest value: 2.5 becomes 3, as BoxBlur has
        // to round too.
        return static_cast<int>(GetWindowMean(image, x, y, radius) + 0.5f);
      });
      EXPECT_EQ(GrayImageOps::BoxBlur(image, radius).Pixels, blurred.Pixels);
    }
    GrayImage dilated = MakeImage(image.Width, image.Height, [&](int x, int y) {
      std::vector<uint8_t> window = GetWindow(image, x, y, 1);
      // With a limit of 5 it takes six black pixels to blacken one; otherwise the pixel keeps its
      // gray.
      return std::count(window.begin(), window.end(), 0) > 5 ? 0 : image.Row(y)[x];
    });
    EXPECT_EQ(GrayImageOps::DilateDark(image, 5).Pixels, dilated.Pixels);
  }
}

TEST(GrayImageOps, SumsDifferencesOfNeighbours) {
  EXPECT_THAT(GrayImageOps::GetColumnDifferenceSums(FromRows(3, {0, 10, 30})), ElementsAre(10, 20, 20));
  // Rows 0 and 1 differ by 5 + 5 = 10, rows 1 and 2 by 250 + 5 = 255, which the last entry
  // repeats.
  EXPECT_THAT(GrayImageOps::GetRowDifferenceSums(FromRows(2, {0, 10, 5, 5, 255, 0})), ElementsAre(10, 255, 255));
  // A single row has no row below it, and so no earlier sum that its entry could repeat.
  EXPECT_THROW(GrayImageOps::GetRowDifferenceSums(FromRows(3, {0, 10, 30})), IndexOutOfRangeException);
  EXPECT_THROW(GrayImageOps::GetColumnDifferenceSums(FromRows(1, {0, 10, 30})), IndexOutOfRangeException);
}

TEST(GrayImageOps, SamplesLinesBeyondTheImage) {
  // The line takes one step a column; the row is 1/3 at column 1 and 2/3 at column 2, rounded to 0
  // and 1.
  EXPECT_THAT(GrayImageOps::GetLinePoints({0, 0}, {3, 1}),
              ElementsAre(Point{0, 0}, Point{1, 0}, Point{2, 1}, Point{3, 1}));
  EXPECT_THAT(GrayImageOps::GetLinePoints({2, 3}, {2, 3}), ElementsAre(Point{2, 3}));
  EXPECT_THAT(GrayImageOps::SampleLine(FromRows(2, {10, 20}), {-2, 0}, {1, 0}, 255).Pixels,
              ElementsAre(255, 255, 10, 20));
  // A line of a billion points has to be refused rather than stored.
  EXPECT_THROW(GrayImageOps::GetLinePoints({0, 0}, {1'000'000'000, 5}), ArgumentOutOfRangeException);
}

TEST(GrayImageOps, TakesTheMedianOfACross) {
  GrayImage image = FromRows(3, {1, 50, 2, 60, 99, 70, 3, 80, 4});
  // The median of 50, 60, 70, 80 and 99; the corners 1 to 4 do not count.
  EXPECT_EQ(GrayImageOps::GetCrossMedian(image, 1, 1), 70);
  EXPECT_EQ(GrayImageOps::GetCrossMedian(image, 0, 0), 1);  // 1, 1, 1, 50 and 60
  EXPECT_EQ(GrayImageOps::GetCrossMedian(GrayImage(1, 1, 42), 0, 0), 42);
  // In a width of 3, x = 3 would land on the first pixel of the next row, so x has to be checked
  // by itself and not just the index into the pixels.
  EXPECT_THROW(GrayImageOps::GetCrossMedian(image, 3, 0), IndexOutOfRangeException);
}

TEST(GrayImageOps, MeasuresSequences) {
  using Bytes = std::vector<uint8_t>;
  struct Case {
    Bytes a, b;
    int distance;
  };
  for (const Case& c : {Case{{1, 2, 3}, {1, 3}, 1}, Case{{}, {1, 2, 3}, 3}, Case{{1, 2, 3}, {}, 3}, Case{{}, {}, 0},
                        Case{{'k', 'i', 't', 't', 'e', 'n'}, {'s', 'i', 't', 't', 'i', 'n', 'g'}, 3}}) {
    // From "kitten" to "sitting", k becomes s, e becomes i, and g is added: 3 steps. An empty side
    // costs the length of the other.
    EXPECT_EQ(GrayImageOps::EditDistance(c.a, c.b), c.distance);
  }
  EXPECT_EQ(GrayImageOps::CountBitDifferences(0, 255), 8);
  // Positions 1 and 2 differ; the 9, which has no partner in the first sequence, is ignored.
  EXPECT_EQ(GrayImageOps::HammingDistance(Bytes{1, 2, 3}, Bytes{1, 5, 4, 9}), 2);
  EXPECT_EQ(GrayImageOps::CountDifferences(Bytes{1, 2, 3}, Bytes{1, 5, 4}, 2), 1);
  // A negative count compares nothing and does not throw.
  EXPECT_EQ(GrayImageOps::CountDifferences(Bytes{}, Bytes{}, -1), 0);
  EXPECT_THROW(GrayImageOps::HammingDistance(Bytes{1, 2, 3}, Bytes{1, 2}), IndexOutOfRangeException);
  // 1, 3 and 4 match for three points, and the 5 costs the penalty of 2. The fifth reference value
  // has no counterpart and costs nothing.
  EXPECT_EQ(GrayImageOps::MatchScore(Bytes{1, 2, 3, 4, 5}, Bytes{1, 5, 3, 4}, 2), 3 - 2);
  EXPECT_THROW(GrayImageOps::MatchScore(Bytes{1, 2}, Bytes{1, 2, 3}, 2), IndexOutOfRangeException);
}

TEST(ImageResizer, InterpolatesBetweenFourPixels) {
  // Steps of 1/4 in both directions: 100 * (column + row) / 4 ... of a plane that rises by 100 a pixel.
  GrayImage plane = FromRows(2, {0, 100, 100, 200});
  // The step is (2 - 1) / 4, the last source index over the new size, so the far corner stops at
  // 150 and does not reach 200.
  EXPECT_THAT(ImageResizer::ResizeBilinear(plane, 4, 4).Pixels,
              ElementsAre(0, 25, 50, 75, 25, 50, 75, 100, 50, 75, 100, 125, 75, 100, 125, 150));
  // A single column or row has no neighbour to mix with.
  EXPECT_THAT(ImageResizer::ResizeBilinear(FromRows(1, {0, 100}), 2, 2).Pixels, ElementsAre(0, 0, 50, 50));
  EXPECT_THAT(ImageResizer::ResizeBilinear(FromRows(1, {42}), 2, 2).Pixels, Each(42));
}

TEST(ImageResizer, DoublesAPartAsItDoublesThePicture) {
  // A quarter of a pixel from its middle a line has 111/128 of its brightness, where a straight slope would have 3/4.
  EXPECT_THAT(
      ImageResizer::DoubleSize(FromRows(7, {0, 0, 0, 128, 0, 0, 0})).Pixels,
      ElementsAre(0, 0, 0, 0, 0, 29, 111, 111, 29, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 29, 111, 111, 29, 0, 0, 0, 0, 0));
  GrayImage picture(12, 9, 0);
  // The cast keeps the value modulo 256, which gives an uneven but repeatable pattern.
  for (size_t i = 0; i < picture.Pixels.size(); ++i) picture.Pixels[i] = static_cast<uint8_t>(i * i * 37);
  const GrayImage doubled = ImageResizer::DoubleSize(picture);
  const GrayImage part = ImageResizer::DoubleSize(GrayImageOps::Crop(picture, {3, 1, 8, 7}));
  constexpr int kEdge = 4;  // two pixels of the part, which lacks what lies beyond
  for (int y = kEdge; y < part.Height - kEdge; ++y) {
    // The part starts at column 3 and row 1 of the picture, which doubling moves to column 6 and
    // row 2.
    for (int x = kEdge; x < part.Width - kEdge; ++x) EXPECT_EQ(part.Row(y)[x], doubled.Row(y + 2)[x + 6]);
  }
}

TEST(ImageResizer, RepeatsOrSkipsPixels) {
  // The source columns are x * 2 / 3 rounded down: 0, 0 and 1.
  EXPECT_THAT(ImageResizer::ResizeNearest(FromRows(2, {1, 2, 3, 4}), 3, 2).Pixels, ElementsAre(1, 1, 2, 3, 3, 4));
  EXPECT_THAT(ImageResizer::ResizeNearest(FromRows(4, {1, 2, 3, 4}), 2, 1).Pixels, ElementsAre(1, 3));
}

}  // namespace
}  // namespace tavix
