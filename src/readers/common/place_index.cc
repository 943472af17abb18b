#include "readers/common/place_index.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "imaging/geometry.h"

namespace tavix {

void PlaceIndex::Add(std::vector<Point> corners) {
  const PointBounds bounds(corners);
  const int level = GetLevel(bounds);
  levels_ |= uint64_t{1} << level;
  VisitCells(bounds, level, [&](uint64_t cell) { cells_[cell].push_back(figures_.size()); });
  figures_.push_back(std::move(corners));
}

std::optional<size_t> PlaceIndex::FindAround(Point point) const {
  std::optional<size_t> first;
  VisitAround(point, [&](size_t figure) {
    if ((!first || figure < *first) && Geometry::PointInPolygon(point, figures_[figure])) first = figure;
  });
  return first;
}

int PlaceIndex::GetLevel(const PointBounds& bounds) {
  const int64_t side = std::max(int64_t{bounds.Right.X} - bounds.Left.X, int64_t{bounds.Bottom.Y} - bounds.Top.Y);
  return std::bit_width(static_cast<uint64_t>(side));
}

}  // namespace tavix
