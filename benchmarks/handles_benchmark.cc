// What it costs to name an object by a handle while 100,000 others are alive. The yardstick looks the same handles up
// in a standard hash map, in the same random order.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <unordered_map>
#include <vector>

#include "tavix/point.h"

namespace {

struct Handles {
  std::unordered_map<TavixHandle, int32_t> Map;
  std::vector<TavixHandle> Shuffled;

  Handles() {
    for (int32_t i = 0; i < 100'000; ++i) {
      Shuffled.push_back(Point_CreateXY(i, 0, nullptr));
      Map[Shuffled.back()] = i;
    }
    std::ranges::shuffle(Shuffled, std::mt19937(1));
  }
};

const Handles& LiveHandles() {
  static const Handles handles;
  return handles;
}

template <class LookUp>
void VisitAll(benchmark::State& state, LookUp look_up) {
  const Handles& handles = LiveHandles();
  size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(look_up(handles, handles.Shuffled[i]));
    if (++i == handles.Shuffled.size()) i = 0;
  }
}

void Yardstick(benchmark::State& state) {
  VisitAll(state, [](const Handles& handles, TavixHandle handle) { return handles.Map.find(handle)->second; });
}

void HandleCall(benchmark::State& state) {
  VisitAll(state, [](const Handles&, TavixHandle handle) { return Point_get_X(handle, nullptr); });
}

// A value comes, is read and goes.
void NewHandle(benchmark::State& state) {
  LiveHandles();
  for (auto _ : state) {
    TavixHandle point = Point_CreateXY(1, 2, nullptr);
    benchmark::DoNotOptimize(Point_get_X(point, nullptr));
    Tavix_FreeHandle(point);
  }
}

BENCHMARK(Yardstick);
BENCHMARK(HandleCall);
BENCHMARK(NewHandle);

}  // namespace

BENCHMARK_MAIN();
