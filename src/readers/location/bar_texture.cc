#include "readers/location/bar_texture.h"

#include <algorithm>
#include <array>

#include "imaging/gray_image_ops.h"
#include "imaging/local_range_map.h"

namespace tavix {
namespace {

// 1 for the dark pixels with a light neighbour, else 0.
GrayImage FindEdges(const GrayImage& image) {
  GrayImage edges(image.Width, image.Height, kUnfilled);
  LocalRangeMap neighbours(image, 1);
  for (int y = 0; y < image.Height; ++y) {
    neighbours.NextRow();
    for (int x = 0; x < image.Width; ++x) edges.Row(y)[x] = image.Row(y)[x] == 0 && neighbours.Maximum()[x] != 0;
  }
  return edges;
}

enum Direction { kLevel, kFalling, kUpright, kRising, kNone };

// The direction in which an edge goes on at a pixel, when there is one.
Direction GetEdgeDirection(const GrayImage& edges, int x, int y) {
  const uint8_t* above = edges.Row(y - 1) + x;
  const uint8_t* here = edges.Row(y) + x;
  const uint8_t* below = edges.Row(y + 1) + x;
  std::array<int, 4> neighbours = {here[-1] + here[1], above[-1] + below[1], above[0] + below[0], above[1] + below[-1]};
  auto most = std::max_element(neighbours.begin(), neighbours.end());
  if (std::count(neighbours.begin(), neighbours.end(), *most) > 1) return kNone;
  return static_cast<Direction>(most - neighbours.begin());
}

}  // namespace

bool HasBarTexture(const GrayImage& crop) {
  if (crop.IsEmpty()) return false;
  GrayImage edges = FindEdges(GrayImageOps::DilateDark(GrayImageOps::AddBorder(crop, 1, 255), 5));
  int edge_pixels = 1;
  std::array<int, 5> counts{};
  for (int y = 1; y < edges.Height - 1; ++y) {
    for (int x = 1; x < edges.Width - 1; ++x) {
      if (edges.Row(y)[x] == 0) continue;
      ++edge_pixels;
      ++counts[GetEdgeDirection(edges, x, y)];
    }
  }
  float upright = static_cast<float>(counts[kUpright]) / edge_pixels;
  float level = static_cast<float>(counts[kLevel]) / edge_pixels;
  float dark = static_cast<float>(std::count(crop.Pixels.begin(), crop.Pixels.end(), 0)) / crop.Pixels.size();
  if (dark > 0.15f && (upright > 0.7f || (upright > 0.5f && crop.Height > 60))) return true;
  return (upright + dark > 1.05f && crop.Height > 12) || (level > 0.5f && dark > 0.7f);
}

}  // namespace tavix
