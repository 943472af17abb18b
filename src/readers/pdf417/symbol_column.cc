#include "readers/pdf417/symbol_column.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "imaging/gray_sampler.h"

namespace tavix {
namespace {

// At a place between the lines or beyond them, from the two lines that are nearest.
template <typename GetLine>
ColumnLine Interpolate(double line, int lines, GetLine get_line) {
  const int first = std::clamp(static_cast<int>(std::floor(line)), 0, lines - 2);
  const ColumnLine before = get_line(first);
  const ColumnLine behind = get_line(first + 1);
  const double share = line - first;
  return {before.Near + share * (behind.Near - before.Near), before.Way + share * (behind.Way - before.Way)};
}

}  // namespace

SymbolColumn::SymbolColumn(std::vector<ColumnLine> lines, int modules, bool is_leftward)
    : lines_(std::move(lines)), modules_(modules), is_leftward_(is_leftward) {
  expected_ways_.reserve(lines_.size());
  for (const ColumnLine& line : lines_) expected_ways_.push_back(line.Way);
}

ColumnLine SymbolColumn::GetLine(double line) const {
  return Interpolate(line, Lines(), [&](int i) { return lines_[i]; });
}

Vector2 SymbolColumn::Far(double line) const {
  const ColumnLine place = GetLine(line);
  return place.Near + place.Way;
}

SymbolColumn SymbolColumn::GetNext(int modules) const {
  constexpr double kSmall = 0.03;
  std::vector<ColumnLine> next;
  next.reserve(lines_.size());
  for (size_t i = 0; i < lines_.size(); ++i) {
    const auto& [near, way] = lines_[i];
    // Half of a small change only makes up for errors of the columns before.
    const Vector2 change = way - expected_ways_[i];
    const bool is_small = Length(change) < kSmall * Length(way);
    next.push_back({near + way, static_cast<double>(modules) / modules_ * (way - (is_small ? 0.5 : 0.0) * change)});
  }
  return SymbolColumn(std::move(next), modules, is_leftward_);
}

ChangedColumn::ChangedColumn(const SymbolColumn& column, const ColumnChange& change, const ColumnFrame& frame)
    : column_(column), change_(change), frame_(frame), stretch_(column.stretch_ + (1 - 1 / (1 + change.Width)) / 2) {}

SymbolColumn ChangedColumn::Apply() const {
  SymbolColumn changed = column_;
  changed.stretch_ = stretch_;
  for (int line = 0; line < changed.Lines(); ++line) changed.lines_[line] = GetLine(line);
  return changed;
}

ColumnLine ChangedColumn::GetLine(int line) const {
  const double height = (line - frame_.Middle) / frame_.HalfHeight;
  const auto& [near, way] = column_.lines_[line];
  return {near + (change_.Shift + height * change_.ShiftGrowth) * frame_.Down,
          (1 + change_.Width + height * change_.WidthGrowth) * way +
              column_.modules_ * (change_.Drop + height * change_.DropGrowth) * frame_.Down};
}

void ChangedColumn::Sample(const GrayImage& image, double line, double margin, std::span<float> grays) const {
  const ColumnLine place = Interpolate(line, column_.Lines(), [&](int i) { return GetLine(i); });
  const double share = margin / column_.modules_;
  const double step = (1 + 2 * share) / static_cast<double>(grays.size());
  for (size_t i = 0; i < grays.size(); ++i) {
    const double from_left = (static_cast<double>(i) + 0.5) * step - share;
    const double part = column_.is_leftward_ ? 1 - from_left : from_left;
    // The modules become wider or narrower within the column as they do from column to column.
    grays[i] = SampleGray(image, place.Near + (part + stretch_ * (part * part - part)) * place.Way);
  }
}

}  // namespace tavix
