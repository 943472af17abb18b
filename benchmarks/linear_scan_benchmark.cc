// Finding and reading a linear barcode of unknown type in photos of 12 megapixels, and in a page full of text.
//
// Each row gives the time of gray conversion and linear stage together as a multiple of the histogram pass, and that of
// each pass in milliseconds: `gray`, `find` (where bars may lie), `lines` (scan lines across them, and the first
// reading), `choose` (the other readings, and what remains of them). The last line is the median of the photos.
#include <benchmark/benchmark.h>
#include <cairo.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <limits>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/stream.h"
#include "base/stream_helpers.h"
#include "benchmarks/histogram_yardstick.h"
#include "benchmarks/photo.h"
#include "imaging/gray_conversion.h"
#include "imaging/image_resizer.h"
#include "readers/common/scan_context.h"
#include "readers/common/scan_line_source.h"
#include "readers/linear/linear_reading_driver.h"
#include "readers/location/drawn_bars.h"
#include "readers/location/linear_locator.h"
#include "readers/location/region_finder.h"
#include "scanner/reader_registry.h"

namespace tavix {
namespace {

constexpr int kWidth = 4000;
constexpr int kHeight = 3000;

std::vector<double> photo_multiples;

template <typename Pass>
double MeasureMilliseconds(Pass pass) {
  auto start = std::chrono::steady_clock::now();
  benchmark::DoNotOptimize(pass());
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double MeasureGrayConversion() {
  static const canvas::Bitmap photo = LoadPhoto(kWidth, kHeight);
  return MeasureMilliseconds([] { return ToGrayImage(photo); });
}

// The fastest of some runs of each pass.
double MeasureScan(benchmark::State& state, GrayImage picture) {
  const std::string widths = GetCode128Widths("Benchmark");
  DrawnBars{widths, {kWidth / 2, kHeight / 2}, 3, 100, 7}.Draw(picture);

  constexpr double kLongest = std::numeric_limits<double>::max();
  double gray = kLongest, find = kLongest, lines = kLongest, all = kLongest, yardstick = kLongest;
  bool is_read = false;
  auto make_context = [&] {
    auto context = std::make_unique<ScanContext>(ScanImage{picture.Clone()}, kScanLineTypes);
    context->GetReaderSet() = CreateReaders(kScanLineTypes);
    return context;
  };
  for (auto _ : state) {
    gray = std::min(gray, MeasureGrayConversion());
    yardstick = std::min(yardstick, MeasureMilliseconds([&] { return HistogramYardstick(picture); }));
    find = std::min(find, MeasureMilliseconds([&] { return FindBarRegions(picture); }));
    auto context = make_context();
    ScanLineSource source;
    lines = std::min(lines, MeasureMilliseconds([&] {
                       LocateScanLines(*context, source);
                       return source.Lines.size();
                     }));
    context = make_context();
    all = std::min(all, MeasureMilliseconds([&] {
                     LinearReadingDriver().Run(*context);
                     return context->GetResults().size();
                   }));
    is_read = std::any_of(context->GetResults().begin(), context->GetResults().end(),
                          [](const ScanResult& result) { return result.GetText() == u"Benchmark"; });
  }
  if (!is_read) state.SkipWithError("The barcode was not read.");
  state.counters["gray"] = gray;
  state.counters["find"] = find;
  state.counters["lines"] = std::max(lines - find, 0.0);
  state.counters["choose"] = std::max(all - lines, 0.0);
  double multiple = (gray + all) / yardstick;
  state.counters["histograms"] = multiple;
  return multiple;
}

void ScanPhoto(benchmark::State& state, const std::string& path) {
  FileStream file(path, FileMode::Read);
  canvas::Bitmap photo;
  ImageDecoder::Decode(StreamBytes(file).Get(), photo);
  photo_multiples.push_back(MeasureScan(state, ImageResizer::ResizeBilinear(ToGrayImage(photo), kWidth, kHeight)));
}

void ScanTextPage(benchmark::State& state) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, kWidth, kHeight);
  cairo_t* page = cairo_create(surface);
  cairo_set_font_size(page, 30);
  for (int line = 2; line < kHeight / 36; ++line) {
    std::string text;
    for (int word = line; word < line + 45; ++word)
      text += std::string("illuminating ").substr(word * word % 7) + "l1| ";
    cairo_move_to(page, 60, 36 * line);
    cairo_show_text(page, text.c_str());
  }
  cairo_destroy(page);
  cairo_surface_flush(surface);
  GrayImage picture(kWidth, kHeight);
  for (int y = 0; y < kHeight; ++y) {
    const uint8_t* ink = cairo_image_surface_get_data(surface) + y * cairo_image_surface_get_stride(surface);
    for (int x = 0; x < kWidth; ++x) picture.Row(y)[x] = 255 - ink[x];
  }
  cairo_surface_destroy(surface);
  MeasureScan(state, std::move(picture));
}

}  // namespace
}  // namespace tavix

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  auto configure = [](benchmark::internal::Benchmark* scan) { scan->Iterations(3)->Unit(benchmark::kMillisecond); };
  for (const auto& file : std::filesystem::directory_iterator("/usr/share/backgrounds/mate/nature")) {
    configure(benchmark::RegisterBenchmark(file.path().stem().c_str(), tavix::ScanPhoto, file.path().string()));
  }
  configure(benchmark::RegisterBenchmark("TextPage", tavix::ScanTextPage));
  benchmark::RunSpecifiedBenchmarks();

  auto& multiples = tavix::photo_multiples;
  if (multiples.empty()) return 0;
  auto median = multiples.begin() + multiples.size() / 2;
  std::nth_element(multiples.begin(), median, multiples.end());
  std::printf("Median of %zu photos: %.1f histograms\n", multiples.size(), *median);
}
