#pragma once

#include <algorithm>
#include <vector>

#include "imaging/geometry.h"
#include "imaging/vector2.h"
#include "readers/common/scan_context.h"

namespace tavix {

// Where earlier stages of a scan have read symbols. Whatever else is seen there is most likely a part of them, so a
// stage that only looks at so many places leaves these to the end.
class KnownSymbols {
 public:
  explicit KnownSymbols(const ScanContext& context) {
    for (const ScanResult& result : context.GetResults()) {
      if (result.HasFourCorners()) symbols_.push_back({result.GetBounds(), result.Points});
    }
  }

  bool Cover(Vector2 place) const {
    const Point point = Geometry::ToPoint(ToPointF(place));
    return std::any_of(symbols_.begin(), symbols_.end(), [&](const Symbol& symbol) {
      return symbol.Bounds.Contains(point) && Geometry::PointInPolygon(point, symbol.Corners);
    });
  }

  // Moves the places that symbols cover behind all others, which keep their order. get_place(item) tells the place.
  template <typename Item, typename GetPlace>
  void PutLast(std::vector<Item>& items, GetPlace get_place) const {
    if (symbols_.empty()) return;
    std::stable_partition(items.begin(), items.end(), [&](const Item& item) { return !Cover(get_place(item)); });
  }

 private:
  struct Symbol {
    Rectangle Bounds;
    std::vector<Point> Corners;
  };

  std::vector<Symbol> symbols_;
};

}  // namespace tavix
