#include "readers/common/result_groups.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

#include "base/saturate.h"
#include "imaging/point_bounds.h"
#include "readers/common/place_index.h"

namespace tavix {
namespace {

std::vector<Point> GetSurroundings(const ScanResult& result, int reach) {
  const PointBounds bounds(result.Points);
  const double margin = reach * std::max(1.0 * bounds.Right.X - bounds.Left.X, 1.0 * bounds.Bottom.Y - bounds.Top.Y);
  return {{Saturate(bounds.Left.X - margin), Saturate(bounds.Top.Y - margin)},
          {Saturate(bounds.Right.X + margin), Saturate(bounds.Bottom.Y + margin)}};
}

}  // namespace

std::vector<ResultGroup> GroupNeighbors(
    const std::vector<ScanResult>& results,
    const std::function<bool(const ScanResult&, const ScanResult&)>& belong_together, int reach) {
  PlaceIndex places;
  std::vector<size_t> located;
  for (size_t i = 0; i < results.size(); ++i) {
    if (!results[i].HasFourCorners()) continue;
    places.Add(GetSurroundings(results[i], reach));
    located.push_back(i);
  }

  // Each result leads to another one of its group, and in the end to the one that stands for it.
  std::vector<size_t> next(located.size());
  std::iota(next.begin(), next.end(), size_t{0});
  auto find_last = [&](size_t i) {
    while (next[i] != i) i = next[i] = next[next[i]];
    return i;
  };
  places.VisitNeighbors([&](size_t a, size_t b) {
    const size_t a_last = find_last(a);
    const size_t b_last = find_last(b);
    if (a_last == b_last) return;
    const auto [first, second] = std::minmax(a, b);
    if (belong_together(results[located[first]], results[located[second]])) next[a_last] = b_last;
  });

  std::vector<ResultGroup> groups;
  std::unordered_map<size_t, size_t> group_of;
  for (size_t i = 0; i < located.size(); ++i) {
    const auto [known, is_new] = group_of.emplace(find_last(i), groups.size());
    if (is_new) groups.emplace_back();
    groups[known->second].push_back(located[i]);
  }
  return groups;
}

}  // namespace tavix
