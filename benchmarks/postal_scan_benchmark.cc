// What looking for postal codes adds to a scan of 12 megapixels: a page full of text, and photos. The counter
// "histograms" is the time as a multiple of one pass over the pixels (histogram_yardstick.h). The reduced copies in
// black and white, which other stages need too, are made before: "levels" is their time.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>
#include <limits>
#include <string>

#include "benchmarks/histogram_yardstick.h"
#include "benchmarks/photo.h"
#include "benchmarks/text_page.h"
#include "readers/common/scan_context.h"
#include "readers/postal/postal_reader_stage.h"

namespace tavix {
namespace {

void ScanPicture(benchmark::State& state, const GrayImage& picture) {
  constexpr double kLongest = std::numeric_limits<double>::max();
  double levels = kLongest, stage = kLongest, yardstick = kLongest;
  for (auto _ : state) {
    ScanContext context(ScanImage{picture.Clone()}, BarCodeReadType::AllSupportedTypes);
    levels = std::min(levels, MeasureSeconds([&] {
                        int width = 0;
                        for (int i = 0; i < context.Levels().Count(); ++i) width += context.Levels().GetDark(i).Width();
                        return width;
                      }));
    const double seconds = MeasureSeconds([&] {
      PostalReaderStage().Run(context);
      return context.GetResults().size();
    });
    stage = std::min(stage, seconds);
    yardstick = std::min(yardstick, MeasureSeconds([&] { return HistogramYardstick(picture); }));
    state.SetIterationTime(seconds);
    if (!context.GetResults().empty()) state.SkipWithError("A postal code was read where there is none.");
  }
  state.counters["histograms"] = stage / yardstick;
  state.counters["levels"] = levels / yardstick;
}

}  // namespace
}  // namespace tavix

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  auto add = [](const std::string& name, auto load) {
    benchmark::RegisterBenchmark(name.c_str(), [load](benchmark::State& state) { tavix::ScanPicture(state, load()); })
        ->Iterations(5)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
  };
  add("TextPage", tavix::DrawTextPage);
  for (const auto& file : std::filesystem::directory_iterator(tavix::PhotoFolder())) {
    add(file.path().stem().string(), [file] { return tavix::LoadGrayPhoto(file.path().string()); });
  }
  benchmark::RunSpecifiedBenchmarks();
}
