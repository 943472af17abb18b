#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"
#include "imaging/gray_image.h"

namespace tavix {

// What locators and readers do to gray images. An operation that returns an image leaves its source as it was.
namespace GrayImageOps {

GrayImage AddBorder(const GrayImage& image, int border, uint8_t fill);
// The part of a rectangle inside the image; its width or height is 0 or negative when nothing is.
Rectangle ClipRectangle(const GrayImage& image, const Rectangle& rectangle);
Rectangle ClipRectangleTo(const Rectangle& rectangle, int width, int height);
// Throws ArgumentException unless the rectangle lies wholly inside the image: clip it first.
GrayImage Crop(const GrayImage& image, const Rectangle& rectangle);

// One pixel for each factor x factor block, also for those that the right and bottom edges cut: its mean (rounded
// down), or its top left pixel.
GrayImage DownsampleBlockMean(const GrayImage& image, int factor);
GrayImage Subsample(const GrayImage& image, int factor);
// The mean of each block of 2 x 2 pixels, rounded down; an odd last column or row is left out.
GrayImage Halve(const GrayImage& image);

// The negative: light symbols on dark ground become dark ones on light ground.
GrayImage Invert(const GrayImage& image);

// A quarter turn, counter-clockwise as seen on the screen.
GrayImage Rotate90(const GrayImage& image);
// Turns the image around its top left corner, by an angle in radians, and cuts width x height pixels out of the result
// at `offset`, which is given along the source's axes. Uncovered pixels get the fill value.
GrayImage Rotate(const GrayImage& image, int width, int height, PointF offset, double angle, uint8_t fill,
                 bool clockwise);

// The mean of the window of (2 * radius + 1) pixels a side around each pixel, clipped to the image and rounded.
GrayImage BoxBlur(const GrayImage& image, int radius);
// Blackens each pixel with more than `limit` black ones (value 0) among itself and its eight neighbours.
GrayImage DilateDark(const GrayImage& image, int limit);

// How much each row differs from the one below, and each column from the one to its right: the sums of the absolute
// differences. The last entry repeats the one before. Throws IndexOutOfRangeException for a single row or column.
std::vector<int32_t> GetRowDifferenceSums(const GrayImage& image);
std::vector<int32_t> GetColumnDifferenceSums(const GrayImage& image);

// The pixels of a straight line, both ends included. They may lie outside the image, where SampleLine gives the fill
// value; its result has one row.
std::vector<Point> GetLinePoints(Point a, Point b);
GrayImage SampleLine(const GrayImage& image, Point a, Point b, uint8_t fill);

// The median of a pixel and its four direct neighbours; a neighbour outside the image counts as the pixel itself.
// Throws IndexOutOfRangeException for a pixel outside the image.
uint8_t GetCrossMedian(const GrayImage& image, int x, int y);

// Distances between short sequences. Those that compare position by position throw IndexOutOfRangeException when the
// second sequence is shorter than the first, or one has fewer than `count` values.
int CountBitDifferences(uint32_t a, uint32_t b);
int HammingDistance(std::span<const uint8_t> a, std::span<const uint8_t> b);
int CountDifferences(std::span<const uint8_t> a, std::span<const uint8_t> b, int count);
// One point for each value that equals the reference at its place, less the penalty for each other value. Throws
// IndexOutOfRangeException when the reference is shorter.
int MatchScore(std::span<const uint8_t> reference, std::span<const uint8_t> values, int penalty);
// Insertions, deletions and substitutions that lead from one to the other.
int EditDistance(std::span<const uint8_t> a, std::span<const uint8_t> b);

}  // namespace GrayImageOps
}  // namespace tavix
