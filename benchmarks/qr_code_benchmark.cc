// What the modules of a QR Code cost, from the text to the finished matrix. The counter "to_png" is the time as a ratio
// to the PNG encoding of the symbol's image with default settings, measured in the same run.

#include <benchmark/benchmark.h>

#include <chrono>
#include <string>

#include "encoders/qr/qr_code_symbology.h"
#include "graphics/formats/bitmap_encoding.h"

namespace tavix {
namespace {

void EncodeQrCode(benchmark::State& state, size_t length) {
  GeneratorContext context;
  context.SymbologyFlag = SymbologyType::QR;
  context.TextPosition = TextPosition::Hidden;
  for (size_t i = 0; i < length; ++i) context.Data += static_cast<char16_t>(u'a' + i * i % 26);
  QrCodeSymbology symbology(context);
  const canvas::Bitmap image = symbology.Render();

  using Clock = std::chrono::steady_clock;
  Clock::duration encoding{};
  Clock::duration to_png{};
  for (auto _ : state) {
    const Clock::time_point start = Clock::now();
    benchmark::DoNotOptimize(symbology.Encode(context.Data));
    const Clock::time_point middle = Clock::now();
    benchmark::DoNotOptimize(BitmapEncoding::ToPngBytes(image));
    encoding += middle - start;
    to_png += Clock::now() - middle;
    state.SetIterationTime(std::chrono::duration<double>(middle - start).count());
  }
  state.counters["to_png"] = static_cast<double>(encoding.count()) / static_cast<double>(to_png.count());
}

BENCHMARK_CAPTURE(EncodeQrCode, version_10, 271)->UseManualTime();
BENCHMARK_CAPTURE(EncodeQrCode, version_40, 2953)->UseManualTime();

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
