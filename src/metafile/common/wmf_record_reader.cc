#include "metafile/common/wmf_record_reader.h"

namespace tavix {

PointF WmfRecordReader::ReadPoint() {
  float y = ReadCoordinate();
  return {ReadCoordinate(), y};
}

SizeF WmfRecordReader::ReadSize() {
  PointF size = ReadPoint();
  return {size.X, size.Y};
}

RectangleF WmfRecordReader::ReadEdgeRect() {
  PointF lower_right = ReadPoint();
  PointF upper_left = ReadPoint();
  return RectangleF::FromEdges(upper_left.X, upper_left.Y, lower_right.X, lower_right.Y);
}

RectangleF WmfRecordReader::ReadBlockRect() {
  SizeF size = ReadSize();
  PointF corner = ReadPoint();
  return {corner.X, corner.Y, size.Width, size.Height};
}

RectangleF WmfRecordReader::ReadRectLtrb() {
  float left = ReadCoordinate();
  float top = ReadCoordinate();
  float right = ReadCoordinate();
  return RectangleF::FromEdges(left, top, right, ReadCoordinate());
}

std::vector<PointF> WmfRecordReader::ReadPoints(int64_t count) {
  return ReadArray(count, 2 * sizeof(int16_t), [this] {
    float x = ReadCoordinate();
    return PointF{x, ReadCoordinate()};
  });
}

std::vector<std::vector<PointF>> WmfRecordReader::ReadPolyPolygon() {
  std::vector<std::vector<PointF>> lists;
  for (int16_t points : ReadNumbers<int16_t>(Read<uint16_t>())) lists.push_back(ReadPoints(points));
  return lists;
}

ExtentScale WmfRecordReader::ReadExtentScale() {
  ExtentScale scale;
  scale.YDenominator = Read<int16_t>();
  scale.YNumerator = Read<int16_t>();
  scale.XDenominator = Read<int16_t>();
  scale.XNumerator = Read<int16_t>();
  return scale;
}

}  // namespace tavix
