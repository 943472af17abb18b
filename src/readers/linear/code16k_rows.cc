#include "readers/linear/code16k_rows.h"

#include <algorithm>
#include <cstddef>
#include <limits>
#include <optional>

#include "imaging/geometry.h"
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

// The row of a number that lies nearest to a place, but nearer than a limit.
std::optional<PointF> FindNearest(const std::vector<Row>& rows, int number, PointF place, double limit) {
  std::optional<PointF> nearest;
  for (const Row& row : rows) {
    if (row.Number != number) continue;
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
  SettlePairs(results, [](const ScanResult& a, const ScanResult& b) {
    const bool is_first_rough = a.GetVoteCount() < b.GetVoteCount();
    const ScanResult& rough = is_first_rough ? a : b;
    const ScanResult& clear = is_first_rough ? b : a;
    constexpr double kAlike = 1.5;
    if (!Geometry::PointInPolygon(Geometry::ToPoint(GetCenter(clear)), rough.Points)) return Loser::None;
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
        FindNearest(rows, first.Number + 1, first.Center, std::numeric_limits<double>::infinity());
    const PointF step = next ? PointF{next->X - place->X, next->Y - place->Y} : PointF();
    const double reach = Geometry::Distance(step, PointF()) / 2;
    for (int number = first.Number; place; ++number) {
      for (size_t i = 0; i < rows.size(); ++i) {
        Row& row = rows[i];
        if (row.Number != number || Geometry::Distance(row.Center, *place) > reach) continue;
        row.IsGrouped = true;
        group.push_back(results[i]);
      }
      place = FindNearest(rows, number + 1, {place->X + step.X, place->Y + step.Y}, reach);
    }
  }
  return groups;
}

}  // namespace tavix
