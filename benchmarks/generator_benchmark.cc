// What a barcode costs beyond the PNG encoding that any picture needs: each benchmark prints its time as a ratio to
// encoding the same pixels alone, measured in the same run.

#include <benchmark/benchmark.h>

#include <chrono>
#include <memory>

#include "generator/bar_code_generator.h"
#include "graphics/formats/bitmap_encoding.h"
#include "graphics/formats/image_decoder.h"

namespace tavix {
namespace {

std::shared_ptr<BarcodeSettings> SmallSymbol() {
  auto settings = std::make_shared<BarcodeSettings>();
  settings->Data = u"123456";
  settings->ShowText = 0;
  return settings;
}

// As label printers take it.
std::shared_ptr<BarcodeSettings> Label() {
  auto settings = SmallSymbol();
  settings->Data = u"AB-123456";
  settings->DpiX = settings->DpiY = 300;
  return settings;
}

// 1000 x 1000 pixels.
std::shared_ptr<BarcodeSettings> LargeImage() {
  auto settings = SmallSymbol();
  settings->Unit = GraphicsUnit::Pixel;
  settings->AutoResize = 0;
  settings->ImageWidth = settings->ImageHeight = 1000;
  settings->X = 12;
  settings->BarHeight = 800;
  return settings;
}

std::shared_ptr<BarcodeSettings> WithText(std::shared_ptr<BarcodeSettings> settings) {
  settings->ShowText = 1;
  return settings;
}

std::shared_ptr<BarcodeSettings> WithCaptions(std::shared_ptr<BarcodeSettings> settings) {
  settings->ShowText = settings->ShowTopText = settings->ShowBottomText = 1;
  settings->TopText = u"Acme Tools Ltd.";
  settings->BottomText = u"Handle with care";
  return settings;
}

void GenerateImageBytes(benchmark::State& state, std::shared_ptr<BarcodeSettings> settings) {
  using Clock = std::chrono::steady_clock;
  BarCodeGenerator generator(settings);
  canvas::Bitmap pixels;
  ImageDecoder::Decode(generator.GenerateImageBytes(), pixels);
  Clock::duration generating{};
  Clock::duration encoding{};
  for (auto _ : state) {
    Clock::time_point start = Clock::now();
    benchmark::DoNotOptimize(generator.GenerateImageBytes());
    Clock::time_point middle = Clock::now();
    benchmark::DoNotOptimize(BitmapEncoding::ToPngBytes(pixels));
    generating += middle - start;
    encoding += Clock::now() - middle;
  }
  state.counters["to_png_alone"] = static_cast<double>(generating.count()) / static_cast<double>(encoding.count());
}

BENCHMARK_CAPTURE(GenerateImageBytes, small, SmallSymbol());
BENCHMARK_CAPTURE(GenerateImageBytes, small_with_text, WithText(SmallSymbol()));
BENCHMARK_CAPTURE(GenerateImageBytes, small_with_captions, WithCaptions(SmallSymbol()));
BENCHMARK_CAPTURE(GenerateImageBytes, label, Label());
BENCHMARK_CAPTURE(GenerateImageBytes, label_with_text, WithText(Label()));
BENCHMARK_CAPTURE(GenerateImageBytes, label_with_captions, WithCaptions(Label()));
BENCHMARK_CAPTURE(GenerateImageBytes, large, LargeImage());
BENCHMARK_CAPTURE(GenerateImageBytes, large_with_captions, WithCaptions(LargeImage()));

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
