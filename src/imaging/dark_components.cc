#include "imaging/dark_components.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace tavix {
namespace {

// Marks the bytes that are 0, each by its highest bit.
uint64_t MarkZeros(uint64_t bytes) {
  constexpr uint64_t kLowBits = 0x7F7F7F7F7F7F7F7F;
  return ~(((bytes & kLowBits) + kLowBits) | bytes | kLowBits);
}

void AppendRuns(const uint8_t* row, int y, int width, DarkComponents::RunList& runs) {
  bool is_dark = false;
  uint64_t before = 0;  // the mark of the last pixel
  auto append = [&](int x, uint64_t pixels) {
    const uint64_t marks = MarkZeros(pixels);
    for (uint64_t changes = marks ^ (marks << 8 | before); changes != 0; changes &= changes - 1) {
      const int32_t edge = x + std::countr_zero(changes) / 8;
      if (is_dark) {
        runs.back().End = edge;
      } else {
        const int32_t own_index = static_cast<int32_t>(runs.size());
        runs.push_back({y, edge, width, own_index});
      }
      is_dark = !is_dark;
    }
    before = marks >> 56;
  };
  int x = 0;
  uint64_t pixels;
  for (; x + 8 <= width; x += 8) {
    std::memcpy(&pixels, row + x, 8);
    append(x, pixels);
  }
  pixels = UINT64_MAX;  // light beyond the row
  std::memcpy(&pixels, row + x, width - x);
  append(x, pixels);
}

// While runs are joined, `Component` is the index of an earlier run of the same component, or the run's own: the first
// one stands for all.
int32_t FindFirst(DarkComponents::RunList& runs, int32_t index) {
  while (runs[index].Component != index) {
    runs[index].Component = runs[runs[index].Component].Component;
    index = runs[index].Component;
  }
  return index;
}

void Join(DarkComponents::RunList& runs, int32_t a, int32_t b) {
  a = FindFirst(runs, a);
  b = FindFirst(runs, b);
  runs[std::max(a, b)].Component = std::min(a, b);
}

// Asks for the memory at once that the runs of an image will need, judged by some of its rows. Growing step by step
// costs more than finding them.
void Reserve(DarkComponents::RunList& runs, const GrayImage& image) {
  constexpr int kStep = 32;
  constexpr double kSpare = 1.1;
  for (int y = 0; y < image.Height; y += kStep) AppendRuns(image.Row(y), y, image.Width, runs);
  const double rows = (image.Height + kStep - 1) / kStep;
  const double count = static_cast<double>(runs.size()) / rows * image.Height;
  runs.clear();
  runs.reserve(static_cast<size_t>(kSpare * count));
}

}  // namespace

DarkComponents::DarkComponents(const GrayImage& image) {
  if (image.IsEmpty()) return;
  Reserve(Runs, image);
  size_t above = 0;  // the first run of the row above
  for (int y = 0; y < image.Height; ++y) {
    size_t first = Runs.size();
    AppendRuns(image.Row(y), y, image.Width, Runs);
    for (size_t upper = above, lower = first; upper < first && lower < Runs.size();) {
      if (Runs[upper].Start <= Runs[lower].End && Runs[lower].Start <= Runs[upper].End) {
        Join(Runs, static_cast<int32_t>(upper), static_cast<int32_t>(lower));
      }
      Runs[upper].End < Runs[lower].End ? ++upper : ++lower;
    }
    above = first;
  }

  // The first run of a component comes before all others, so its number is known when they ask for it.
  for (size_t i = 0; i < Runs.size(); ++i) {
    DarkRun& run = Runs[i];
    if (run.Component == static_cast<int32_t>(i)) {
      run.Component = static_cast<int32_t>(Components.size());
      Components.emplace_back();
    } else {
      run.Component = Runs[run.Component].Component;
    }
    DarkComponent& component = Components[run.Component];
    component.PixelCount += run.End - run.Start;
    component.Left = std::min(component.Left, run.Start);
    component.Top = std::min(component.Top, run.Y);
    component.Right = std::max(component.Right, run.End);
    component.Bottom = run.Y + 1;
  }
}

}  // namespace tavix
