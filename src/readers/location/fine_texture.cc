#include "readers/location/fine_texture.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "imaging/dark_components.h"
#include "imaging/gray_image_ops.h"

namespace tavix {
namespace {

constexpr int kBlock = 16;

// How much a part of a row differs from the pixels to its right and from those beneath.
int AddChanges(const uint8_t* row, const uint8_t* below) {
  int sum = 0;
  for (int x = 0; x < kBlock; ++x) sum += std::abs(row[x] - row[x + 1]);
  for (int x = 0; x < kBlock; ++x) sum += std::abs(row[x] - below[x]);
  return sum;
}

}  // namespace

std::vector<Rectangle> FindFineTexture(const GrayImage& image) {
  constexpr int kLeastChange = 20 * kBlock * kBlock;  // a third of what clear bars show that fill a block
  constexpr int kFewestBlocks = 4;
  GrayImage calm((image.Width - 1) / kBlock, (image.Height - 1) / kBlock);
  std::vector<int> changes(calm.Width);
  for (int block_row = 0; block_row < calm.Height; ++block_row) {
    std::fill(changes.begin(), changes.end(), 0);
    for (int y = block_row * kBlock; y < (block_row + 1) * kBlock; ++y) {
      const uint8_t* row = image.Row(y);
      const uint8_t* below = image.Row(y + 1);
      for (int block = 0; block < calm.Width; ++block) {
        changes[block] += AddChanges(row + block * kBlock, below + block * kBlock);
      }
    }
    for (int block = 0; block < calm.Width; ++block) calm.Row(block_row)[block] = changes[block] < kLeastChange;
  }

  std::vector<Rectangle> parts;
  int64_t size = 0;
  for (const DarkComponent& component : DarkComponents(calm).Components) {
    if (component.PixelCount < kFewestBlocks) continue;
    // The blocks around may hold a little of the texture, too little to count.
    const Rectangle part = Rectangle::FromEdges(kBlock * (component.Left - 1), kBlock * (component.Top - 1),
                                                kBlock * (component.Right + 1), kBlock * (component.Bottom + 1));
    parts.push_back(GrayImageOps::ClipRectangle(image, part));
    size += GetArea(parts.back());
  }
  const Rectangle whole{0, 0, image.Width, image.Height};
  if (size > GetArea(whole)) return {whole};
  return parts;
}

}  // namespace tavix
