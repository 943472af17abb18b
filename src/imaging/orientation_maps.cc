#include "imaging/orientation_maps.h"

#include <algorithm>

#include "imaging/dark_components.h"
#include "imaging/gray_image_ops.h"
#include "imaging/image_binarizer.h"
#include "imaging/local_range_map.h"
#include "imaging/raster_convert.h"
#include "imaging/window_sums.h"

namespace tavix {
namespace {

// Dark where the four directions differ much: the greatest window mean less the smallest.
GrayImage ComputeOrientationStrength(const std::array<FloatImage, 4>& planes, int radius) {
  FloatImage greatest = ComputeWindowMeans(planes[0], radius);
  FloatImage smallest = greatest.Clone();
  for (int direction = 1; direction < 4; ++direction) {
    FloatImage means = ComputeWindowMeans(planes[direction], radius);
    for (size_t i = 0; i < means.Pixels.size(); ++i) {
      greatest.Pixels[i] = std::max(greatest.Pixels[i], means.Pixels[i]);
      smallest.Pixels[i] = std::min(smallest.Pixels[i], means.Pixels[i]);
    }
  }
  for (size_t i = 0; i < greatest.Pixels.size(); ++i) greatest.Pixels[i] -= smallest.Pixels[i];
  GrayImage strength = RasterConvert::FloatToGray(LocalRangeMap::NormalizeFloat(greatest));
  for (uint8_t& cell : strength.Pixels) cell = 255 - cell;
  return strength;
}

}  // namespace

std::vector<Rectangle> OrientationMaps::FindRegions(int width, int height) const {
  if (Planes[0].IsEmpty()) return {};
  GrayImage strength = GrayImageOps::BoxBlur(ComputeOrientationStrength(Planes, 3), 3);
  DarkComponents regions(ImageBinarizer::BinarizeLocalMean(strength, 5));
  std::vector<Rectangle> rectangles;
  rectangles.reserve(regions.Components.size());
  for (const DarkComponent& region : regions.Components) {
    Rectangle cells = region.GetBounds();
    rectangles.push_back(GrayImageOps::ClipRectangleTo(
        {cells.X * kCellSize, cells.Y * kCellSize, cells.Width * kCellSize, cells.Height * kCellSize}, width, height));
  }
  return rectangles;
}

}  // namespace tavix
