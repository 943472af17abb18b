#include "readers/pdf417/symbol_column.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "imaging/gray_sampler.h"

namespace tavix {

SymbolColumn::SymbolColumn(std::vector<Vector2> near, std::vector<Vector2> way, int modules, bool is_leftward)
    : near_(std::move(near)), way_(std::move(way)), expected_way_(way_), modules_(modules), is_leftward_(is_leftward) {}

SymbolColumn SymbolColumn::GetNext(int modules) const {
  constexpr double kSmall = 0.03;
  SymbolColumn next = *this;
  next.modules_ = modules;
  next.stretch_ = 0;
  for (int line = 0; line < Lines(); ++line) {
    next.near_[line] += way_[line];
    // Half of a small change only makes up for errors of the columns before.
    const Vector2 change = way_[line] - expected_way_[line];
    const bool is_small = Length(change) < kSmall * Length(way_[line]);
    next.way_[line] = static_cast<double>(modules) / modules_ * (way_[line] - (is_small ? 0.5 : 0.0) * change);
  }
  next.expected_way_ = next.way_;
  return next;
}

SymbolColumn SymbolColumn::Change(const ColumnChange& change, Vector2 down, double middle, double half_height) const {
  SymbolColumn changed = *this;
  changed.stretch_ = stretch_ + (1 - 1 / (1 + change.Width)) / 2;
  for (int line = 0; line < Lines(); ++line) {
    const double height = (line - middle) / half_height;
    changed.way_[line] = (1 + change.Width + height * change.WidthGrowth) * way_[line] +
                         modules_ * (change.Drop + height * change.DropGrowth) * down;
    changed.near_[line] += (change.Shift + height * change.ShiftGrowth) * down;
  }
  return changed;
}

void SymbolColumn::Sample(const GrayImage& image, double line, double margin, std::span<float> grays) const {
  const Vector2 near = Near(line);
  const Vector2 way = Interpolate(way_, line);
  const double share = margin / modules_;
  const double step = (1 + 2 * share) / static_cast<double>(grays.size());
  for (size_t i = 0; i < grays.size(); ++i) {
    const double from_left = (static_cast<double>(i) + 0.5) * step - share;
    const double part = is_leftward_ ? 1 - from_left : from_left;
    // The modules become wider or narrower within the column as they do from column to column.
    grays[i] = SampleGray(image, near + (part + stretch_ * (part * part - part)) * way);
  }
}

Vector2 SymbolColumn::Interpolate(const std::vector<Vector2>& places, double line) {
  const int first = std::clamp(static_cast<int>(std::floor(line)), 0, static_cast<int>(places.size()) - 2);
  return places[first] + (line - first) * (places[first + 1] - places[first]);
}

}  // namespace tavix
