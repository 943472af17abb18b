#include "readers/location/read_symbols.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "imaging/geometry.h"

namespace tavix {

void ReadSymbols::Add(std::vector<Point> corners, int32_t region_tag) {
  places_.Add(std::move(corners));
  region_tags_.push_back(region_tag);
}

std::optional<int32_t> ReadSymbols::FindTag(Point point) const {
  const std::optional<size_t> symbol = places_.FindAround(point);
  if (!symbol) return std::nullopt;
  return region_tags_[*symbol];
}

bool ReadSymbols::Fill(const Quadrilateral& box, double angle) const {
  const Point center = GetCenter(box);
  const std::optional<size_t> symbol = places_.FindAround(center);
  if (!symbol) return false;
  const bool is_steep = Geometry::AngleBetween(angle, 0) > std::numbers::pi / 4;
  auto reach_side = [&](Point a, Point b) {
    return ReachTo({(a.X + b.X) / 2.0f, (a.Y + b.Y) / 2.0f}, Geometry::ToPointF(center), *symbol);
  };
  return reach_side(box.TopLeft, is_steep ? box.BottomLeft : box.TopRight) &&
         reach_side(box.BottomRight, is_steep ? box.TopRight : box.BottomLeft);
}

// Whether one symbol follows the other from the start on until there is no room for one more before the end. Each next
// one is looked for where it would have its middle.
bool ReadSymbols::ReachTo(PointF end, PointF start, size_t symbol) const {
  constexpr double kRoom = 0.75;     // of a symbol as wide as the one before
  constexpr double kLeastWidth = 8;  // pixels: no symbol is narrower
  const double length = Geometry::Distance(start, end);
  if (length < kLeastWidth) return true;
  const PointF step{static_cast<float>((end.X - start.X) / length), static_cast<float>((end.Y - start.Y) / length)};
  while (true) {
    std::vector<float> places;
    for (const Point corner : places_.GetCorners(symbol)) {
      places.push_back((corner.X - start.X) * step.X + (corner.Y - start.Y) * step.Y);
    }
    const auto [first, last] = std::minmax_element(places.begin(), places.end());
    const double width = std::max<double>(*last - *first, kLeastWidth);
    if (*last + kRoom * width > length) return true;
    const float next = *last + static_cast<float>(width / 2);
    const std::optional<size_t> neighbor =
        places_.FindAround(Geometry::ToPoint({start.X + next * step.X, start.Y + next * step.Y}));
    if (!neighbor) return false;
    symbol = *neighbor;
  }
}

}  // namespace tavix
