// What a scan for PDF417 or MicroPDF417 adds to decoding a photo of 12 megapixels without such a symbol. The counter
// "histograms" is the median of the photos of Debian's mate-backgrounds package, each as a multiple of one pass over
// its pixels (histogram_yardstick.h); "worst" is the largest.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "benchmarks/histogram_yardstick.h"
#include "benchmarks/photo.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"

namespace tavix {
namespace {

double MeasureFastest(auto run) {
  constexpr int kRuns = 5;
  double fastest = MeasureSeconds(run);
  for (int i = 1; i < kRuns; ++i) fastest = std::min(fastest, MeasureSeconds(run));
  return fastest;
}

void ScanOfPhotos(benchmark::State& state, BarCodeReadType type) {
  std::vector<double> ratios;
  double seconds = 0;
  for (auto _ : state) {
    for (const auto& file : std::filesystem::directory_iterator(PhotoFolder())) {
      const GrayImage photo = LoadGrayPhoto(file.path());
      size_t found = 0;
      const double scan = MeasureFastest([&] {
        ScanContext context(ScanImage{photo.Clone()}, type);
        RunReaders(context);
        return found = context.GetResults().size();
      });
      if (found != 0) state.SkipWithError("A photo without a symbol gave a text.");
      ratios.push_back(scan / MeasureFastest([&] { return HistogramYardstick(photo); }));
      seconds += scan;
    }
    state.SetIterationTime(seconds / static_cast<double>(ratios.size()));
  }
  std::sort(ratios.begin(), ratios.end());
  state.counters["histograms"] = ratios[ratios.size() / 2];
  state.counters["worst"] = ratios.back();
}
BENCHMARK_CAPTURE(ScanOfPhotos, for_pdf417, BarCodeReadType::Pdf417)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ScanOfPhotos, for_micro_pdf417, BarCodeReadType::MicroPdf417)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
