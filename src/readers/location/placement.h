#pragma once

#include "imaging/geometry.h"
#include "imaging/quadrilateral.h"

namespace tavix {

// Leads from a part of the picture, which may have been enlarged, back to the picture.
struct Placement {
  Point Origin;
  float ScaleX = 1;  // pixels of the picture for one of the part
  float ScaleY = 1;

  Point ToPicture(Point point) const {
    Point scaled = Geometry::RoundToEven({point.X * ScaleX, point.Y * ScaleY});
    return {Origin.X + scaled.X, Origin.Y + scaled.Y};
  }
  Quadrilateral ToPicture(const Quadrilateral& corners) const {
    return {ToPicture(corners.TopLeft), ToPicture(corners.TopRight), ToPicture(corners.BottomLeft),
            ToPicture(corners.BottomRight)};
  }
};

inline const Placement kWholePicture;

}  // namespace tavix
