/*
 * Resizes by finding, for each column and row of the result, the source pixels it draws on. The
 * bilinear and nearest ways work these out once per axis and reuse them for each row. Doubling
 * needs no such table: its pixels lie a quarter pixel off a source pixel, so one set of
 * whole-number weights serves both directions, first down the columns, then along the row.
 */
#include "imaging/image_resizer.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace tavix::ImageResizer {
namespace {

// Where a pixel of the result lies between two of the source.
struct Position {
  int First;
  int Second;
  float Fraction;  // of the way to the second
};

std::vector<Position> GetPositions(int source_count, int count) {
  std::vector<Position> positions(count);
  // From 4 pixels to 8 the step is 3 / 8 and the last position 2.625, between pixels 2 and 3.
  float step = static_cast<float>(source_count - 1) / count;
  for (int i = 0; i < count; ++i) {
    float position = step * i;
    int first = static_cast<int>(position);
    // The limit matters for a source of one pixel, where both neighbours are pixel 0.
    positions[i] = {first, std::min(first + 1, source_count - 1), position - first};
  }
  return positions;
}

std::vector<int> GetNearest(int source_count, int count) {
  std::vector<int> nearest(count);
  float step = static_cast<float>(source_count) / count;
  // From 3 pixels to 2 the step is 1.5, and pixels 0 and 1 are taken. The limit guards against a
  // product rounded up to the source's size.
  for (int i = 0; i < count; ++i) nearest[i] = std::min(static_cast<int>(step * i), source_count - 1);
  return nearest;
}

// What lies a quarter of a pixel from `near` towards `beside` on a cubic curve through four pixels in a row, times
// kCubicScale.
int InterpolateCubic(int behind, int near, int beside, int far) {
  // The weights add up to kCubicScale, so an even area keeps its gray value.
  return 111 * near + 29 * beside - 9 * behind - 3 * far;
}
constexpr int kCubicScale = 128;

}  // namespace

GrayImage ResizeBilinear(const GrayImage& image, int width, int height) {
  GrayImage result(width, height, 255);
  if (image.IsEmpty()) return result;

  std::vector<Position> columns = GetPositions(image.Width, width);
  std::vector<Position> rows = GetPositions(image.Height, height);
  for (int y = 0; y < height; ++y) {
    const uint8_t* above = image.Row(rows[y].First);
    const uint8_t* below = image.Row(rows[y].Second);
    float down = rows[y].Fraction;
    uint8_t* row = result.Row(y);
    for (int x = 0; x < width; ++x) {
      const Position& column = columns[x];
      float right = column.Fraction;
      float value = above[column.First] * (1 - right) * (1 - down) + above[column.Second] * right * (1 - down) +
                    below[column.First] * down * (1 - right) + below[column.Second] * right * down;
      row[x] = static_cast<uint8_t>(static_cast<int>(value));
    }
  }
  return result;
}

GrayImage ResizeNearest(const GrayImage& image, int width, int height) {
  GrayImage result(width, height, 255);
  if (image.IsEmpty()) return result;

  std::vector<int> columns = GetNearest(image.Width, width);
  std::vector<int> rows = GetNearest(image.Height, height);
  for (int y = 0; y < height; ++y) {
    const uint8_t* source = image.Row(rows[y]);
    uint8_t* row = result.Row(y);
    for (int x = 0; x < width; ++x) row[x] = source[columns[x]];
  }
  return result;
}

GrayImage DoubleSize(const GrayImage& image) {
  GrayImage result(2 * image.Width, 2 * image.Height, kUnfilled);
  if (image.IsEmpty()) return result;
  // The pixels at the edges stand for those outside.
  constexpr int kMargin = 2;
  // Holds a row after the vertical pass, still times kCubicScale, so that rounding happens just
  // once, in to_gray. The margins let at[-2] and at[2] be read at either end.
  std::vector<int> row(image.Width + 2 * kMargin);
  int* const first = row.data() + kMargin;
  auto to_gray = [](int value) {
    constexpr int kScale = kCubicScale * kCubicScale;
    // Beside a sharp edge the curve can overshoot 0 to 255, hence the clamp.
    return static_cast<uint8_t>(std::clamp((value + kScale / 2) / kScale, 0, 255));
  };
  for (int y = 0; y < result.Height; ++y) {
    // Of the four rows around, the nearest one is y / 2.
    const int towards = y % 2 == 0 ? -1 : 1;
    // Row 5 takes source rows 1, 2, 3 and 4; row 4 lies in the upper half of source row 2 and
    // takes 3, 2, 1 and 0.
    auto source_row = [&](int steps) { return image.Row(std::clamp(y / 2 + steps * towards, 0, image.Height - 1)); };
    const uint8_t* const behind = source_row(-1);
    const uint8_t* const near = source_row(0);
    const uint8_t* const beside = source_row(1);
    const uint8_t* const far = source_row(2);
    for (int x = 0; x < image.Width; ++x) first[x] = InterpolateCubic(behind[x], near[x], beside[x], far[x]);
    std::fill_n(row.begin(), kMargin, first[0]);
    std::fill_n(row.end() - kMargin, kMargin, first[image.Width - 1]);
    uint8_t* pixels = result.Row(y);
    for (int x = 0; x < image.Width; ++x) {
      const int* const at = first + x;
      // The left half mirrors the right one, so the neighbours go in reverse order.
      pixels[2 * x] = to_gray(InterpolateCubic(at[1], at[0], at[-1], at[-2]));
      pixels[2 * x + 1] = to_gray(InterpolateCubic(at[-1], at[0], at[1], at[2]));
    }
  }
  return result;
}

}  // namespace tavix::ImageResizer
