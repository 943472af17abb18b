// The passes that every scan makes over the whole picture, or over each symbol it finds.
#include <benchmark/benchmark.h>

#include <vector>

#include "benchmarks/histogram_yardstick.h"
#include "benchmarks/photo.h"
#include "imaging/gray_conversion.h"
#include "imaging/perspective_solver.h"
#include "imaging/region_grower.h"

namespace tavix {
namespace {

const canvas::Bitmap& Photo() {
  static const canvas::Bitmap photo = LoadPhoto();
  return photo;
}

const GrayImage& GrayPhoto() {
  static const GrayImage image = ToGrayImage(Photo());
  return image;
}

void GrayConversionOfOpaqueRows(benchmark::State& state) {
  MeasureInHistograms(state, GrayPhoto(), [] { return ToGrayImage(Photo()); });
}
BENCHMARK(GrayConversionOfOpaqueRows)->UseManualTime();

void GrayConversionOfTransparentRows(benchmark::State& state) {
  canvas::Bitmap photo = Photo().Clone();
  for (int y = 0; y < photo.Height(); ++y) photo.SetColor(0, y, 0);
  MeasureInHistograms(state, GrayPhoto(), [&] { return ToGrayImage(photo); });
}
BENCHMARK(GrayConversionOfTransparentRows)->UseManualTime();

void ThresholdsOfAllColumns(benchmark::State& state) {
  const GrayImage& image = GrayPhoto();
  MeasureInHistograms(state, image, [&] {
    int sum = 0;
    for (int x = 0; x < image.Width; ++x) sum += image.GetLineThreshold({x, 0}, {x, 1});
    return sum;
  });
}
BENCHMARK(ThresholdsOfAllColumns)->UseManualTime();

void WarpOfTheWholeImage(benchmark::State& state) {
  const GrayImage& image = GrayPhoto();
  QuadrilateralF seen = {{{100, 50}, {3800, 200}, {3700, 2900}, {20, 2700}}};
  MeasureInHistograms(state, image, [&] {
    return PerspectiveSolver::WarpQuadBilinear(image, {image.Width, image.Height}, seen, 255);
  });
}
BENCHMARK(WarpOfTheWholeImage)->UseManualTime();

void RegionsOfAllDarkPixels(benchmark::State& state) {
  const GrayImage& image = GrayPhoto();
  int threshold = image.GetThreshold();
  MeasureInHistograms(state, image, [&] {
    Raster<uint8_t> mask(image.Width, image.Height, kUnfilled);
    for (size_t i = 0; i < image.Pixels.size(); ++i) mask.Pixels[i] = image.Pixels[i] < threshold ? 0 : 255;
    std::vector<Point> region;
    int regions = 0;
    for (int y = 0; y < mask.Height; ++y) {
      for (int x = 0; x < mask.Width; ++x) {
        if (mask.Row(y)[x] != 0) continue;
        mask.Row(y)[x] = 1;
        region.clear();
        Point seed{x, y};
        RegionGrower::Grow(mask, {&seed, 1}, RegionGrower::Neighbours::Eight, &region, 500'000);
        ++regions;
      }
    }
    return regions;
  });
}
BENCHMARK(RegionsOfAllDarkPixels)->UseManualTime();

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
