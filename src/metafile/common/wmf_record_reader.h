#pragma once

#include <vector>

#include "base/point.h"
#include "base/rectangle.h"
#include "graphics/drawing_color.h"
#include "metafile/common/extent_scale.h"
#include "metafile/common/record_reader.h"

namespace tavix {

// The kinds of field that WMF records share. Coordinates have 16 bits, and y mostly stands before x.
class WmfRecordReader : public RecordReader {
 public:
  using RecordReader::RecordReader;

  // y, x.
  PointF ReadPoint();
  SizeF ReadSize();
  // The three orders of a rectangle's fields. Sides may be negative.
  RectangleF ReadEdgeRect();   // bottom, right, top, left
  RectangleF ReadBlockRect();  // height, width, y, x
  RectangleF ReadRectLtrb();   // left, top, right, bottom

  // x, y each.
  std::vector<PointF> ReadPoints(int64_t count);
  // Several lists of points, behind their counts.
  std::vector<std::vector<PointF>> ReadPolyPolygon();

  ExtentScale ReadExtentScale();

 private:
  float ReadCoordinate() { return Read<int16_t>(); }
};

}  // namespace tavix
