// Opening an EMF of 10,000 rectangles. The counter "fills" gives the time as a multiple of what the canvas needs to
// fill the same rectangles in the same run.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <random>
#include <vector>

#include "canvas/canvas.h"
#include "graphics/drawing_path.h"
#include "graphics/formats/image_decoder.h"
#include "metafile/metafile_importer.h"
#include "metafile/metafile_test_helpers.h"

namespace tavix {
namespace {

constexpr int kWidth = 1000, kHeight = 800;

void OpenRectangles(benchmark::State& state) {
  const auto largest_side = static_cast<int>(state.range(0));
  const int null_pen = static_cast<int>(0x80000008), black_brush = static_cast<int>(0x80000004);
  EmfWriter emf(kWidth, kHeight);
  emf.Add(EmfRecordType::SelectObject, null_pen).Add(EmfRecordType::SelectObject, black_brush);
  std::vector<RectangleF> rectangles;
  std::mt19937 random(1);
  auto number = [&](int end) { return static_cast<int>(random() % end); };
  for (int i = 0; i < 10'000; ++i) {
    int x = number(kWidth - largest_side), y = number(kHeight - largest_side);
    int width = 1 + number(largest_side), height = 1 + number(largest_side);
    emf.Add(EmfRecordType::Rectangle, x, y, x + width, y + height);
    rectangles.push_back(
        {static_cast<float>(x), static_cast<float>(y), static_cast<float>(width), static_cast<float>(height)});
  }
  const Bytes file = emf.Finish();
  RegisterMetafiles();

  using Clock = std::chrono::steady_clock;
  auto time = [](auto run) {
    const Clock::time_point start = Clock::now();
    run();
    return std::chrono::duration<double>(Clock::now() - start).count();
  };
  double fastest_open = std::numeric_limits<double>::max();
  double fastest_fill = fastest_open;
  for (auto _ : state) {
    const double seconds = time([&] {
      canvas::Bitmap bitmap;
      ImageDecoder::Decode(file, bitmap);
      benchmark::DoNotOptimize(bitmap.Pixels());
    });
    state.SetIterationTime(seconds);
    fastest_open = std::min(fastest_open, seconds);
    fastest_fill = std::min(fastest_fill, time([&] {
                              canvas::Bitmap bitmap(kWidth, kHeight);
                              canvas::Canvas canvas(bitmap);
                              canvas::Paint paint;
                              paint.IsAntiAliased = true;
                              for (const RectangleF& rectangle : rectangles) {
                                canvas.DrawPath(DrawingPath::FromRectangle(rectangle), paint);
                              }
                              benchmark::DoNotOptimize(bitmap.Pixels());
                            }));
  }
  state.counters["fills"] = fastest_open / fastest_fill;
}

BENCHMARK(OpenRectangles)->ArgName("largest_side")->Arg(10)->Arg(40)->Arg(150)->UseManualTime();

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
