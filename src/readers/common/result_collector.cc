#include "readers/common/result_collector.h"

#include <algorithm>
#include <cstdlib>

namespace tavix {
namespace {

// Whether the corners of a result form an upright rectangle, within a pixel, at coordinates that are not negative.
bool IsUprightRectangle(const std::vector<Point>& corners) {
  auto near = [](int32_t a, int32_t b) { return std::abs(int64_t{a} - b) <= 1; };
  auto in_pairs = [&](int32_t a, int32_t b, int32_t c, int32_t d) {
    return (near(a, b) && near(c, d)) || (near(a, c) && near(b, d)) || (near(a, d) && near(b, c));
  };
  return in_pairs(corners[0].X, corners[1].X, corners[2].X, corners[3].X) &&
         in_pairs(corners[0].Y, corners[1].Y, corners[2].Y, corners[3].Y) &&
         std::none_of(corners.begin(), corners.end(), [](Point corner) { return corner.X < 0 || corner.Y < 0; });
}

bool IsLevel(const std::vector<Point>& corners, size_t first = 0) {
  return std::all_of(corners.begin() + first, corners.end(),
                     [&](Point corner) { return corner.Y == corners[first].Y; });
}

// Whether two readings overlap along the bars: across the picture for a level reading, else down it.
bool ExtentsOverlap(const ScanResult& a, const ScanResult& b) {
  Rectangle first = a.GetBounds();
  Rectangle second = b.GetBounds();
  if (IsLevel(b.Points, 1)) {
    return std::min(first.Right(), second.Right()) > std::max(first.X, second.X);
  }
  return std::min(first.Bottom(), second.Bottom()) > std::max(first.Y, second.Y);
}

void GrowOver(ScanResult& result, const ScanResult& other) {
  Rectangle both = Union(result.GetBounds(), other.GetBounds());
  int32_t right = both.Right() - 1;
  int32_t bottom = both.Bottom() - 1;
  result.Points = {{both.X, both.Y}, {right, both.Y}, {right, bottom}, {both.X, bottom}};
}

void Merge(ScanResult& known, const ScanResult& again) {
  if (!known.Votes) {
    known.Votes.emplace();
    known.Votes->Add(known.Text);
  }
  known.Votes->Add(again.GetText());
  if (again.RegionTag > 0 && known.RegionTag <= 0) known.RegionTag = again.RegionTag;

  if (known.FromPatternLine || !known.HasFourCorners() || !again.HasFourCorners() || !ExtentsOverlap(known, again)) {
    return;
  }
  if (again.FromPatternLine) {
    if (IsLevel(known.Points) && !IsLevel(again.Points)) known.Points = again.Points;
  } else if (known.RegionTag < 0 && again.RegionTag < 0 && IsUprightRectangle(again.Points)) {
    GrowOver(known, again);
  }
}

}  // namespace

void ResultCollector::Collect(const ScanResult& result) {
  auto entry = std::find_if(results_by_type_.begin(), results_by_type_.end(),
                            [&](const auto& known) { return known.first == result.ReadType; });
  if (entry == results_by_type_.end()) {
    entry = results_by_type_.emplace(entry, result.ReadType, std::vector<ScanResult>());
  }

  for (ScanResult& known : entry->second) {
    bool same_region = known.RegionTag <= 0 || result.RegionTag <= 0 || known.RegionTag == result.RegionTag;
    if (same_region && known.RowNumber == result.RowNumber && known.GetText() == result.GetText()) {
      Merge(known, result);
      return;
    }
  }
  entry->second.push_back(result);
}

std::vector<ScanResult> ResultCollector::GetResults() const {
  std::vector<ScanResult> all;
  for (const auto& [type, results] : results_by_type_) all.insert(all.end(), results.begin(), results.end());
  return all;
}

}  // namespace tavix
