#include "readers/datamatrix/cut_out_symbol.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace tavix {
namespace {

using SidePixels = std::vector<uint8_t>;

// The modules of a side: runs of pixels that are darker than `middle`, or not.
struct Modules {
  size_t Count = 1;
  size_t Longest = 0;

  Modules(const SidePixels& side, int middle) {
    size_t start = 0;
    for (size_t i = 1; i <= side.size(); ++i) {
      const bool goes_on = i < side.size() && (side[i] < middle) == (side[i - 1] < middle);
      if (goes_on) continue;
      Longest = std::max(Longest, i - start);
      start = i;
      Count += i < side.size();
    }
  }
};

// Whether one of two sides is a solid line, and dark and light take turns on the other one.
bool Fit(const SidePixels& a, const SidePixels& b) {
  constexpr size_t kFewest = 8;
  constexpr size_t kMost = 144;
  constexpr size_t kMostUneven = 2;  // times as long as the mean
  const auto [a_darkest, a_lightest] = std::ranges::minmax(a);
  const auto [b_darkest, b_lightest] = std::ranges::minmax(b);
  const int middle = (std::min(a_darkest, b_darkest) + std::max(a_lightest, b_lightest)) / 2;
  if ((a_lightest < middle) == (b_lightest < middle)) return false;
  const SidePixels& timed = a_lightest < middle ? b : a;
  const Modules modules(timed, middle);
  return modules.Count >= kFewest && modules.Count <= kMost &&
         modules.Longest * modules.Count <= kMostUneven * timed.size();
}

}  // namespace

bool IsCutOutSymbol(const GrayImage& picture) {
  constexpr size_t kMostPixels = 16'000'000;  // nobody cuts out larger ones, and a second look needs a copy
  if (picture.IsEmpty() || picture.Pixels.size() > kMostPixels) return false;
  auto take_row = [&](int y) { return SidePixels(picture.Row(y), picture.Row(y) + picture.Width); };
  auto take_column = [&](int x) {
    SidePixels column;
    for (int y = 0; y < picture.Height; ++y) column.push_back(picture.Row(y)[x]);
    return column;
  };
  return Fit(take_row(0), take_row(picture.Height - 1)) && Fit(take_column(0), take_column(picture.Width - 1));
}

}  // namespace tavix
