#pragma once

#include <cstdint>
#include <polyclipping/clipper.hpp>
#include <span>

#include "base/rectangle.h"
#include "canvas/drawing_matrix.h"
#include "canvas/region.h"
#include "graphics/drawing_path.h"
#include "metafile/common/playback_context.h"

namespace tavix {

using canvas::CombineMode;

// An area of any shape that stays exact while it is moved, turned and combined: its edges are kept to 1/10000.
// canvas::Region is the one for pixels. Records of a few bytes ask for regions of any size, again and again: whatever
// makes one announces its time and memory to the context, and throws what that throws.
class PolygonRegion {
 public:
  PolygonRegion();  // everything
  explicit PolygonRegion(const RectangleF& rectangle);
  // All that at least one of the rectangles covers; without any the region is empty.
  PolygonRegion(std::span<const RectangleF> rectangles, PlaybackContext& context);
  // What a path fills by its own rule.
  PolygonRegion(const DrawingPath& path, PlaybackContext& context);

  // What metafiles hold a region in: four numbers, of which the third counts the rectangles, the bounds, and the
  // rectangles as left, top, right and bottom. Those that the data has no room for are left out.
  static PolygonRegion FromRegionData(std::span<const uint8_t> data, PlaybackContext& context);

  void Combine(const PolygonRegion& other, CombineMode mode, PlaybackContext& context);
  void Transform(const DrawingMatrix& matrix);

  // One closed figure a polygon; an empty region gives an empty path. Any fill rule gives the same area.
  DrawingPath ToPath() const;
  // Zeros for an empty region.
  RectangleF GetBounds() const { return ToPath().GetBounds(); }
  bool IsEmpty() const { return polygons_.empty(); }

 private:
  ClipperLib::Paths polygons_;  // they do not overlap: holes run the other way round
};

}  // namespace tavix
