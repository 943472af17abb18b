#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdint>
#include <cstring>
#include <limits>

#include "imaging/gray_image.h"

namespace tavix {

// One pass that fills a 256-bin histogram of a gray plane, with eight partial tables: about what it costs to look at
// every pixel once. Its own code, so that a change to the library never moves the scale.
inline std::array<uint32_t, 256> HistogramYardstick(const GrayImage& plane) {
  std::array<std::array<uint32_t, 256>, 8> tables{};
  const uint8_t* pixels = plane.Pixels.data();
  size_t count = plane.Pixels.size() / 8 * 8;
  for (size_t i = 0; i < count; i += 8) {
    uint64_t eight;
    std::memcpy(&eight, pixels + i, 8);
    for (int table = 0; table < 8; ++table) ++tables[table][(eight >> (8 * table)) & 255];
  }
  for (int table = 1; table < 8; ++table) {
    for (int value = 0; value < 256; ++value) tables[0][value] += tables[table][value];
  }
  return tables[0];
}

template <typename Run>
double MeasureSeconds(Run run) {
  using Clock = std::chrono::steady_clock;
  Clock::time_point start = Clock::now();
  benchmark::DoNotOptimize(run());
  return std::chrono::duration<double>(Clock::now() - start).count();
}

// Times a pass over a plane and reports it as a multiple of the yardstick over the same plane, in the counter
// "histograms". Both are run in turns and the fastest of each counts, so that a busy machine moves the figure little.
// Register with ->UseManualTime().
template <typename Pass>
void MeasureInHistograms(benchmark::State& state, const GrayImage& plane, Pass pass) {
  double fastest_pass = std::numeric_limits<double>::max();
  double fastest_yardstick = std::numeric_limits<double>::max();
  for (auto _ : state) {
    double seconds = MeasureSeconds(pass);
    state.SetIterationTime(seconds);
    fastest_pass = std::min(fastest_pass, seconds);
    fastest_yardstick = std::min(fastest_yardstick, MeasureSeconds([&] { return HistogramYardstick(plane); }));
  }
  state.counters["histograms"] = fastest_pass / fastest_yardstick;
}

}  // namespace tavix
