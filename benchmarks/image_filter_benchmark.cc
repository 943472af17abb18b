// The filters that the readers run over whole pictures and their crops.
#include <benchmark/benchmark.h>

#include "benchmarks/histogram_yardstick.h"
#include "benchmarks/photo.h"
#include "imaging/dark_components.h"
#include "imaging/edge_map_builder.h"
#include "imaging/gray_conversion.h"
#include "imaging/gray_image_ops.h"
#include "imaging/image_binarizer.h"
#include "imaging/image_enhancer.h"
#include "imaging/local_range_map.h"
#include "imaging/scale_space_detector.h"

namespace tavix {
namespace {

const GrayImage& Photo() {
  static const GrayImage photo = ToGrayImage(LoadPhoto());
  return photo;
}

template <typename Pass>
void Measure(benchmark::State& state, Pass pass) {
  MeasureInHistograms(state, Photo(), [&] { return pass(Photo()); });
}

void WindowMean(benchmark::State& state) {
  Measure(state, [&](const GrayImage& image) { return GrayImageOps::BoxBlur(image, state.range(0)); });
}
BENCHMARK(WindowMean)->Arg(1)->Arg(5)->Arg(30)->Arg(300)->UseManualTime();

void WindowMinimumAndMaximum(benchmark::State& state) {
  Measure(state, [&](const GrayImage& image) {
    int sum = 0;
    LocalRangeMap ranges(image, state.range(0));
    for (int y = 0; y < image.Height; ++y) {
      ranges.NextRow();
      sum += ranges.Maximum()[0] - ranges.Minimum()[0];
    }
    return sum;
  });
}
BENCHMARK(WindowMinimumAndMaximum)->Arg(1)->Arg(5)->Arg(30)->Arg(300)->UseManualTime();

void EdgeMaps(benchmark::State& state) { Measure(state, EdgeMapBuilder::Build); }
BENCHMARK(EdgeMaps)->UseManualTime();

void OrientationFieldOfEdgeMaps(benchmark::State& state) {
  Measure(state,
          [](const GrayImage& image) { return EdgeMapBuilder::BuildOrientationField(EdgeMapBuilder::Build(image)); });
}
BENCHMARK(OrientationFieldOfEdgeMaps)->UseManualTime();

void RegionsOfOneOrientation(benchmark::State& state) {
  Measure(state,
          [](const GrayImage& image) { return EdgeMapBuilder::Build(image).FindRegions(image.Width, image.Height); });
}
BENCHMARK(RegionsOfOneOrientation)->UseManualTime();

void BinarizeLocalRange(benchmark::State& state) {
  Measure(state, [](const GrayImage& image) { return ImageBinarizer::BinarizeLocalRange(image, 5); });
}
BENCHMARK(BinarizeLocalRange)->UseManualTime();

void BinarizeLocalMean(benchmark::State& state) {
  Measure(state, [](const GrayImage& image) { return ImageBinarizer::BinarizeLocalMean(image, 5); });
}
BENCHMARK(BinarizeLocalMean)->UseManualTime();

void BinarizeLocalContrast(benchmark::State& state) {
  Measure(state, [](const GrayImage& image) { return ImageBinarizer::BinarizeLocalContrast(image, 0.05f, 22); });
}
BENCHMARK(BinarizeLocalContrast)->UseManualTime();

void BinarizeCombined(benchmark::State& state) { Measure(state, ImageBinarizer::BinarizeCombined); }
BENCHMARK(BinarizeCombined)->UseManualTime();

void Sharpen(benchmark::State& state) {
  Measure(state, [](const GrayImage& image) { return ImageEnhancer::Sharpen(image); });
}
BENCHMARK(Sharpen)->UseManualTime();

void BinarizeAcrossScales(benchmark::State& state) { Measure(state, ScaleSpaceDetector::Detect); }
BENCHMARK(BinarizeAcrossScales)->UseManualTime();

void DarkComponentsOfAllPixels(benchmark::State& state) {
  GrayImage binary = ImageBinarizer::BinarizeLocalRange(Photo(), 5);
  MeasureInHistograms(state, Photo(), [&] { return DarkComponents(binary); });
}
BENCHMARK(DarkComponentsOfAllPixels)->UseManualTime();

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
