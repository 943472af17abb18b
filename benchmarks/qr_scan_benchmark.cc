// What a scan for QR Codes adds to decoding a photo of 12 megapixels: turning it gray, finding and reading. The counter
// "histograms" is the median of the photos of Debian's mate-backgrounds package, each as a multiple of one pass over
// its pixels (histogram_yardstick.h).

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <limits>
#include <vector>

#include "benchmarks/histogram_yardstick.h"
#include "benchmarks/photo.h"
#include "encoders/qr/qr_code_symbology.h"
#include "imaging/gray_conversion.h"
#include "readers/common/photograph_test_helpers.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"

namespace tavix {
namespace {

const std::vector<GrayImage>& Photos() {
  static const std::vector<GrayImage> photos = [] {
    std::vector<GrayImage> loaded;
    for (const auto& file : std::filesystem::directory_iterator(PhotoFolder())) {
      loaded.push_back(LoadGrayPhoto(file.path()));
    }
    return loaded;
  }();
  return photos;
}

// A label of 41 modules a side, 10 pixels each, seen by a hand-held camera.
Photograph TakeLabel() {
  GeneratorContext context;
  context.SymbologyFlag = SymbologyType::QR;
  context.Data = u"https://www.example.com/parts/4711?lot=2024-08-15&serial=000123456789&plant=7";
  context.QRCodeECL = QRCodeECL::M;
  std::vector<uint8_t> modules;
  for (char module : QrCodeSymbology(context).Encode(context.Data)) {
    if (module != '\n') modules.push_back(module == '1');
  }
  const int side = static_cast<int>(std::lround(std::sqrt(modules.size())));
  const DrawnSymbol symbol{side, side, std::move(modules)};
  return TakePhotograph(symbol, {.ModuleSize = 10, .Angle = 20, .Slant = 0.1, .Blur = 0.2, .Noise = 5});
}

canvas::Bitmap ToColorPicture(const GrayImage& photo, const Photograph* label) {
  canvas::Bitmap picture(photo.Width, photo.Height);
  for (int y = 0; y < photo.Height; ++y) {
    for (int x = 0; x < photo.Width; ++x) {
      const int column = x - photo.Width / 3;
      const int row = y - photo.Height / 3;
      const bool on_label = label && column >= 0 && row >= 0 && column < label->Width && row < label->Height;
      const uint8_t gray = on_label ? label->Grays[row * label->Width + column] : photo.Row(y)[x];
      std::fill_n(picture.Row(y) + 4 * x, 3, gray);
      picture.Row(y)[4 * x + 3] = 255;
    }
  }
  return picture;
}

double MeasureFastest(auto run) {
  constexpr int kRuns = 5;
  double fastest = std::numeric_limits<double>::max();
  for (int i = 0; i < kRuns; ++i) fastest = std::min(fastest, MeasureSeconds(run));
  return fastest;
}

void ScanOfPhotos(benchmark::State& state, bool has_label) {
  const Photograph label = TakeLabel();
  std::vector<double> ratios;
  double seconds = 0;
  for (auto _ : state) {
    for (const GrayImage& photo : Photos()) {
      const canvas::Bitmap picture = ToColorPicture(photo, has_label ? &label : nullptr);
      size_t found = 0;
      const double scan = MeasureFastest([&] {
        ScanContext context(ScanImage{ToGrayImage(picture)}, BarCodeReadType::QR);
        RunReaders(context);
        return found = context.GetResults().size();
      });
      if (found != (has_label ? 1 : 0)) state.SkipWithError("A photo was read wrongly.");
      ratios.push_back(scan / MeasureFastest([&] { return HistogramYardstick(photo); }));
      seconds += scan;
    }
    state.SetIterationTime(seconds / static_cast<double>(ratios.size()));
  }
  std::sort(ratios.begin(), ratios.end());
  state.counters["histograms"] = ratios[ratios.size() / 2];
}
BENCHMARK_CAPTURE(ScanOfPhotos, without_a_symbol, false)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ScanOfPhotos, with_one, true)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
