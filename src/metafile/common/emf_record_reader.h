#pragma once

#include <string>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"
#include "canvas/drawing_matrix.h"
#include "graphics/drawing_color.h"
#include "metafile/common/extent_scale.h"
#include "metafile/common/record_reader.h"

namespace tavix {

// The kinds of field that EMF and EMF+ records share.
class EmfRecordReader : public RecordReader {
 public:
  using RecordReader::RecordReader;

  PointF ReadPointL();
  SizeF ReadSizeL();
  PointF ReadPointF();
  // Four edges, in whatever order they stand: the sides are never negative.
  RectangleF ReadRectL();
  // x, y, width and height as they are.
  RectangleF ReadRectF();

  // Blue, green, red, alpha.
  DrawingColor ReadArgb();

  DrawingMatrix ReadXForm();
  ExtentScale ReadExtentScale();

  // 32-bit, 16-bit and float coordinates.
  std::vector<PointF> ReadPointLArray(int64_t count);
  std::vector<PointF> ReadPointSArray(int64_t count);
  std::vector<PointF> ReadPointFArray(int64_t count);
  // Several lists of points, behind their counts.
  std::vector<std::vector<PointF>> ReadPolyPolygonL();
  std::vector<std::vector<PointF>> ReadPolyPolygonS();

  // `count` UTF-16 units; what is not valid becomes U+FFFD.
  std::u16string ReadUtf16String(uint64_t count);
  // `count` characters of one byte each.
  std::u16string ReadByteString(uint64_t count);

 private:
  template <typename Coordinate>
  std::vector<PointF> ReadPoints(int64_t count);
  template <typename Coordinate>
  std::vector<std::vector<PointF>> ReadPolyPolygon();
};

}  // namespace tavix
