#include "readers/linear/code16k_rows.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <span>

#include "imaging/geometry.h"
#include "readers/common/result_groups.h"
#include "readers/common/settle_pairs.h"

namespace tavix {
namespace {

struct Row {
  PointF Center;
  int Number;
  bool IsGrouped = false;
};

PointF GetCenter(const ScanResult& result) {
  PointF center;
  for (const Point corner : result.Points) {
    center.X += static_cast<float>(corner.X) / static_cast<float>(result.Points.size());
    center.Y += static_cast<float>(corner.Y) / static_cast<float>(result.Points.size());
  }
  return center;
}

// Those of one number; `rows` are in the order of their numbers.
std::span<Row> SelectRows(std::vector<Row>& rows, int number) {
  return {std::ranges::lower_bound(rows, number, {}, &Row::Number),
          std::ranges::upper_bound(rows, number, {}, &Row::Number)};
}

// The row that lies nearest to a place, but nearer than a limit.
std::optional<PointF> FindNearest(std::span<const Row> rows, PointF place, double limit) {
  std::optional<PointF> nearest;
  for (const Row& row : rows) {
    const double distance = Geometry::Distance(row.Center, place);
    if (distance >= limit) continue;
    limit = distance;
    nearest = row.Center;
  }
  return nearest;
}

// How high a row is, or the whole symbol if its corners are those of that.
double GetHeight(const ScanResult& result) {
  if (!result.HasFourCorners()) return 0;
  return std::min(Geometry::Distance(result.Points[0], result.Points[1]),
                  Geometry::Distance(result.Points[1], result.Points[2]));
}

// Leaves out readings of a worn row with the corners of the whole symbol when the row itself was read, too. And where
// two neighbouring rows mix, they may look like one more row in the place of one of them.
void DropRoughReadings(std::vector<ScanResult>& results) {
  auto holds = [](const ScanResult& around, const ScanResult& result) {
    return Geometry::PointInPolygon(Geometry::ToPoint(GetCenter(result)), around.Points);
  };
  auto overlap = [&](const ScanResult& a, const ScanResult& b) { return holds(a, b) || holds(b, a); };
  SettlePairs(results, GroupNeighbors(results, overlap), [&](const ScanResult& a, const ScanResult& b) {
    const bool is_first_rough = a.GetVoteCount() < b.GetVoteCount();
    const ScanResult& rough = is_first_rough ? a : b;
    const ScanResult& clear = is_first_rough ? b : a;
    constexpr double kAlike = 1.5;  // the heights, one by the other
    if (!holds(rough, clear)) return Loser::None;
    if (a.RowNumber != b.RowNumber && GetHeight(rough) >= kAlike * GetHeight(clear)) return Loser::None;
    return is_first_rough ? Loser::First : Loser::Second;
  });
}

}  // namespace

std::vector<std::vector<ScanResult>> GroupCode16KRows(std::vector<ScanResult> results) {
  DropRoughReadings(results);
  std::stable_sort(results.begin(), results.end(),
                   [](const ScanResult& a, const ScanResult& b) { return a.RowNumber < b.RowNumber; });
  std::vector<Row> rows;
  for (const ScanResult& result : results) rows.push_back({GetCenter(result), result.RowNumber});

  std::vector<std::vector<ScanResult>> groups;
  for (const Row& first : rows) {
    if (first.IsGrouped) continue;
    std::vector<ScanResult>& group = groups.emplace_back();
    // The second row lies beside the first one, in any direction, and tells where the others are.
    std::optional<PointF> place = first.Center;
    std::optional<PointF> next =
        FindNearest(SelectRows(rows, first.Number + 1), first.Center, std::numeric_limits<double>::infinity());
    const PointF step = next ? PointF{next->X - place->X, next->Y - place->Y} : PointF();
    const double reach = Geometry::Distance(step, PointF()) / 2;
    for (int number = first.Number; place; ++number) {
      for (Row& row : SelectRows(rows, number)) {
        if (Geometry::Distance(row.Center, *place) > reach) continue;
        row.IsGrouped = true;
        group.push_back(results[&row - rows.data()]);
      }
      place = FindNearest(SelectRows(rows, number + 1), {place->X + step.X, place->Y + step.Y}, reach);
    }
  }
  return groups;
}

}  // namespace tavix
