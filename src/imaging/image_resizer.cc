#include "imaging/image_resizer.h"

#include <algorithm>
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
  float step = static_cast<float>(source_count - 1) / count;
  for (int i = 0; i < count; ++i) {
    float position = step * i;
    int first = static_cast<int>(position);
    positions[i] = {first, std::min(first + 1, source_count - 1), position - first};
  }
  return positions;
}

std::vector<int> GetNearest(int source_count, int count) {
  std::vector<int> nearest(count);
  float step = static_cast<float>(source_count) / count;
  for (int i = 0; i < count; ++i) nearest[i] = std::min(static_cast<int>(step * i), source_count - 1);
  return nearest;
}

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

}  // namespace tavix::ImageResizer
