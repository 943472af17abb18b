#pragma once

#include "imaging/geometry.h"
#include "imaging/vector2.h"
#include "readers/common/place_index.h"
#include "readers/common/scan_context.h"

namespace tavix {

// Where earlier stages of a scan have read symbols. Whatever else is seen there is a part of them.
class KnownSymbols {
 public:
  explicit KnownSymbols(const ScanContext& context) {
    for (const ScanResult& result : context.GetResults()) {
      if (result.HasFourCorners()) symbols_.Add(result.Points);
    }
  }

  bool Cover(Vector2 place) const { return symbols_.FindAround(Geometry::ToPoint(ToPointF(place))).has_value(); }

 private:
  PlaceIndex symbols_;
};

}  // namespace tavix
