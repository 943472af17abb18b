#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "imaging/quadrilateral.h"
#include "readers/common/place_index.h"

namespace tavix {

// Where symbols were read in a picture, each with the tag of its region.
class ReadSymbols {
 public:
  void Add(std::vector<Point> corners, int32_t region_tag);
  size_t Count() const { return region_tags_.size(); }

  // Whether there is one around a point.
  bool Cover(Point point) const { return places_.FindAround(point).has_value(); }
  // The tag of that one.
  std::optional<int32_t> FindTag(Point point) const;
  // Whether there is one at the middle of a box around bars at an angle, and one in place of each label that may lie
  // beside it in the box.
  bool Fill(const Quadrilateral& box, double angle) const;

 private:
  bool ReachTo(PointF end, PointF start, size_t symbol) const;

  PlaceIndex places_;
  std::vector<int32_t> region_tags_;
};

}  // namespace tavix
