#include "imaging/dark_components.h"

#include <algorithm>
#include <cstring>

namespace tavix {
namespace {

void AppendRuns(const uint8_t* row, int y, int width, std::vector<DarkRun>& runs) {
  const uint8_t* end = row + width;
  const uint8_t* pixel = row;
  while ((pixel = static_cast<const uint8_t*>(std::memchr(pixel, 0, end - pixel))) != nullptr) {
    const uint8_t* start = pixel;
    while (pixel != end && *pixel == 0) ++pixel;
    int32_t own_index = static_cast<int32_t>(runs.size());
    runs.push_back({y, static_cast<int32_t>(start - row), static_cast<int32_t>(pixel - row), own_index});
  }
}

// While runs are joined, `Component` is the index of an earlier run of the same component, or the run's own: the first
// one stands for all.
int32_t FindFirst(std::vector<DarkRun>& runs, int32_t index) {
  while (runs[index].Component != index) {
    runs[index].Component = runs[runs[index].Component].Component;
    index = runs[index].Component;
  }
  return index;
}

void Join(std::vector<DarkRun>& runs, int32_t a, int32_t b) {
  a = FindFirst(runs, a);
  b = FindFirst(runs, b);
  runs[std::max(a, b)].Component = std::min(a, b);
}

}  // namespace

DarkComponents::DarkComponents(const GrayImage& image) {
  if (image.IsEmpty()) return;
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
