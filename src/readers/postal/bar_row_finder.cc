#include "readers/postal/bar_row_finder.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/saturate.h"

namespace tavix {
namespace {

constexpr size_t kLeastBars = 8;  // a row of strokes in a text is shorter

// The bars by the square of the picture in which their centers lie.
class BarIndex {
 public:
  BarIndex(const std::vector<Bar>& bars, int width, int height)
      : columns_(width / kSide + 1), rows_(height / kSide + 1), starts_(size_t{1} * columns_ * rows_ + 1) {
    for (const Bar& bar : bars) ++starts_[CellOf(bar.Center) + 1];
    for (size_t i = 1; i < starts_.size(); ++i) starts_[i] += starts_[i - 1];
    std::vector<int32_t> next(starts_.begin(), starts_.end() - 1);
    sorted_.resize(bars.size());
    for (size_t i = 0; i < bars.size(); ++i) sorted_[next[CellOf(bars[i].Center)]++] = static_cast<int32_t>(i);
  }

  // Visits at least all bars within the distance.
  template <class Visit>
  void VisitNear(Vector2 place, double distance, Visit visit) const {
    auto to_cell = [](double coordinate, int count) { return std::clamp(Saturate(coordinate / kSide), 0, count - 1); };
    const int first = to_cell(place.X - distance, columns_);
    const int last = to_cell(place.X + distance, columns_);
    const int last_row = to_cell(place.Y + distance, rows_);
    for (int y = to_cell(place.Y - distance, rows_); y <= last_row; ++y) {
      for (int32_t i = starts_[y * columns_ + first]; i < starts_[y * columns_ + last + 1]; ++i) visit(sorted_[i]);
    }
  }

 private:
  static constexpr int kSide = 16;

  size_t CellOf(Vector2 place) const {
    return size_t{1} * Saturate(place.Y / kSide) * columns_ + Saturate(place.X / kSide);
  }

  int columns_;
  int rows_;
  std::vector<int32_t> starts_;
  std::vector<int32_t> sorted_;
};

class RowBuilder {
 public:
  RowBuilder(const std::vector<Bar>& bars, int width, int height)
      : bars_(bars), index_(bars, width, height), is_used_(bars.size()) {}

  // The row on both sides of a bar.
  std::vector<Bar> Build(int32_t seed) {
    std::vector<Bar> row;
    if (is_used_[seed] || !bars_[seed].HasDirection()) return row;
    axis_ = bars_[seed].Axis;
    const Vector2 across = {axis_.Y, -axis_.X};
    // One of the neighbours may be hidden.
    const double before = MeasureStep(seed, -across);
    const double behind = MeasureStep(seed, across);
    pitch_ = std::min(before, behind);
    if (pitch_ == kNoStep) return row;
    std::vector<int32_t> members = Follow(seed, across);
    std::reverse(members.begin(), members.end());
    members.push_back(seed);
    const std::vector<int32_t> others = Follow(seed, -across);
    members.insert(members.end(), others.begin(), others.end());
    if (members.size() < kLeastBars) return row;
    for (int32_t member : members) {
      is_used_[member] = true;
      row.push_back(bars_[member]);
    }
    return row;
  }

 private:
  static constexpr double kNoStep = 1e9;

  std::vector<int32_t> Follow(int32_t from, Vector2 across) {
    std::vector<int32_t> members;
    for (int32_t next = FindNext(from, across); next >= 0; next = FindNext(next, across)) members.push_back(next);
    return members;
  }

  double MeasureStep(int32_t from, Vector2 across) const {
    const Bar& bar = bars_[from];
    const int32_t next = FindNearest(from, across, bar.Width + 0.5, 4 * bar.Width + 1);
    return next < 0 ? kNoStep : Dot(bars_[next].Center - bar.Center, across);
  }

  int32_t FindNext(int32_t from, Vector2 across) {
    const int32_t next = FindNearest(from, across, 0.72 * pitch_, 1.35 * pitch_);
    if (next >= 0) pitch_ = 0.7 * pitch_ + 0.3 * Dot(bars_[next].Center - bars_[from].Center, across);
    return next;
  }

  // The nearest bar between two distances from another that can be its neighbour. -1: none.
  int32_t FindNearest(int32_t from, Vector2 across, double least, double most) const {
    const Bar& bar = bars_[from];
    int32_t nearest = -1;
    double nearest_distance = most;
    // Next to a short bar the center of a tall one is at most about as far up or down as the short one is long.
    const double reach = 2.5 * bar.Length;
    index_.VisitNear(bar.Center + (least + most) / 2 * across, reach, [&](int32_t candidate) {
      const Bar& other = bars_[candidate];
      const Vector2 step = other.Center - bar.Center;
      const double apart = Dot(step, across);
      if (apart < least || apart > nearest_distance || is_used_[candidate]) return;
      if (other.Width > 1.7 * bar.Width + 0.5 || bar.Width > 1.7 * other.Width + 0.5) return;
      // All bars of a symbol cross its middle.
      if (std::abs(Dot(step, axis_)) > (bar.Length + other.Length) / 2 - bar.Width / 2) return;
      if (other.HasDirection() && std::abs(Cross(other.Axis, axis_)) > 0.3) return;
      nearest = candidate;
      nearest_distance = apart;
    });
    return nearest;
  }

  const std::vector<Bar>& bars_;
  BarIndex index_;
  std::vector<bool> is_used_;
  Vector2 axis_;
  double pitch_ = 0;
};

}  // namespace

void FindBarRows(const std::vector<Bar>& bars, int width, int height,
                 const std::function<void(const std::vector<Bar>& row)>& take) {
  RowBuilder builder(bars, width, height);
  for (size_t i = 0; i < bars.size(); ++i) {
    const std::vector<Bar> row = builder.Build(static_cast<int32_t>(i));
    if (!row.empty()) take(row);
  }
}

}  // namespace tavix
