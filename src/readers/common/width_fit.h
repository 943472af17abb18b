#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>

namespace tavix {

// How well the bars and spaces of a symbol fit the widths that its characters prescribe.
struct WidthFit {
  // Damage leaves most elements closest to their right width. A reading whose characters need much more of it than the
  // runs show is a wrong one: another symbology, or the symbol read from its end.
  static constexpr float kGreatestDoubt = 1.18f;

  float Confidence;  // 0 to 100
  bool IsDoubtful;
};

// `runs` begin with a bar. `modules(i)` is the width that element `i` should have, `closest(width)` the nearest width
// that any element can have.
template <typename Modules, typename Closest>
WidthFit MeasureWidthFit(std::span<const int32_t> runs, Modules modules, Closest closest) {
  float total = 0;
  float total_modules = 0;
  for (size_t i = 0; i < runs.size(); ++i) {
    total += static_cast<float>(runs[i]);
    total_modules += modules(i);
  }
  const float module = total / total_modules;

  // Bars may have grown evenly at the cost of the spaces: ink and blur do that.
  float growth = 0;
  for (size_t i = 0; i < runs.size(); ++i) {
    const float excess = static_cast<float>(runs[i]) - module * modules(i);
    growth += i % 2 == 0 ? excess : -excess;
  }
  growth /= static_cast<float>(runs.size());

  float difference = 0;        // from the widths that the characters prescribe
  float least_difference = 0;  // from the closest widths that there are
  for (size_t i = 0; i < runs.size(); ++i) {
    const float width = (static_cast<float>(runs[i]) - (i % 2 == 0 ? growth : -growth)) / module;
    difference += std::abs(width - modules(i));
    least_difference += std::abs(width - closest(width));
  }
  return {std::max(100 * (1 - difference / total_modules), 0.0f),
          difference > WidthFit::kGreatestDoubt * least_difference + 0.01f};
}

}  // namespace tavix
