// How fast the bars of large symbols are filled at 5 pixels a module. The counters give the time as a multiple of one
// memset in the same run: "memsets" over the pixels of the symbol, all of whose cache lines the bars touch, and
// "memsets_of_bars" over as many bytes as the bars alone have.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <limits>
#include <vector>

#include "graphics/drawing_graphics.h"

namespace tavix {
namespace {

constexpr int kModuleWidth = 5;

// Rows of bars with the dark share and the run lengths of real symbols: half of the modules, about two in a row.
std::vector<std::vector<BarSpan>> MakeRows(int modules, int row_count) {
  std::vector<std::vector<BarSpan>> rows(row_count);
  uint32_t random = 1;
  for (std::vector<BarSpan>& bars : rows) {
    for (int module = 0; module < modules; ++module) {
      random = random * 1664525 + 1013904223;
      if (random >> 31 == 0) continue;
      const float x = static_cast<float>(module * kModuleWidth);
      if (!bars.empty() && bars.back().X + bars.back().Width == x) {
        bars.back().Width += kModuleWidth;
      } else {
        bars.push_back({x, kModuleWidth});
      }
    }
  }
  return rows;
}

void FillBars(benchmark::State& state, int modules, int row_count, int row_height) {
  const auto rows = MakeRows(modules, row_count);
  canvas::Bitmap bitmap(modules * kModuleWidth + 20, row_count * row_height + 20);
  size_t bar_bytes = 0;
  for (const auto& bars : rows) {
    for (const BarSpan& bar : bars) bar_bytes += size_t{4} * static_cast<size_t>(bar.Width) * row_height;
  }

  using Clock = std::chrono::steady_clock;
  auto time = [&bitmap](auto run) {
    const Clock::time_point start = Clock::now();
    run();
    benchmark::DoNotOptimize(bitmap.Pixels());
    benchmark::ClobberMemory();
    return std::chrono::duration<double>(Clock::now() - start).count();
  };
  constexpr double kNever = std::numeric_limits<double>::max();
  double fastest_fill = kNever;
  double fastest_symbol_memset = kNever;
  double fastest_bar_memset = kNever;
  for (auto _ : state) {
    const double seconds = time([&] {
      DrawingGraphics graphics(bitmap);
      graphics.SetTranslation(10.5f, 10.5f);
      const SolidBrush brush(DrawingColor::Black);
      float y = 0;
      for (const auto& bars : rows) {
        graphics.FillBars(brush, bars, y, static_cast<float>(row_height));
        y += static_cast<float>(row_height);
      }
    });
    state.SetIterationTime(seconds);
    fastest_fill = std::min(fastest_fill, seconds);
    fastest_symbol_memset =
        std::min(fastest_symbol_memset, time([&] { std::memset(bitmap.Pixels(), 0, bitmap.ByteCount()); }));
    fastest_bar_memset = std::min(fastest_bar_memset, time([&] { std::memset(bitmap.Pixels(), 0, bar_bytes); }));
  }
  state.counters["memsets"] = fastest_fill / fastest_symbol_memset;
  state.counters["memsets_of_bars"] = fastest_fill / fastest_bar_memset;
}

BENCHMARK_CAPTURE(FillBars, matrix_177x177, 177, 177, kModuleWidth)->UseManualTime();
BENCHMARK_CAPTURE(FillBars, linear_600_modules, 600, 1, 400)->UseManualTime();

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
