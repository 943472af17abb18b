#include "metafile/emfplus/emf_plus_record.h"

namespace tavix {
namespace {

// Seven bits, or fifteen in two bytes when the first one begins with a 1. Both are signed.
float ReadRelativeCoordinate(EmfRecordReader& reader) {
  int value = reader.Read<uint8_t>();
  if (value < 0x80) return static_cast<float>(value < 0x40 ? value : value - 0x80);
  value = (value & 0x7F) << 8 | reader.Read<uint8_t>();
  return static_cast<float>(value < 0x4000 ? value : value - 0x8000);
}

std::vector<PointF> ReadRelativePoints(EmfRecordReader& reader, int64_t count) {
  constexpr uint64_t kLeastSize = 2;
  std::vector<PointF> points;
  PointF point;
  while (static_cast<int64_t>(points.size()) < count && reader.BytesLeft() >= kLeastSize) {
    point.X += ReadRelativeCoordinate(reader);
    point.Y += ReadRelativeCoordinate(reader);
    points.push_back(point);
  }
  return points;
}

}  // namespace

std::vector<PointF> ReadEmfPlusPoints(EmfRecordReader& reader, int64_t count, uint16_t flags) {
  if (flags & kRelativeCoordinates) return ReadRelativePoints(reader, count);
  return flags & kShortCoordinates ? reader.ReadPointSArray(count) : reader.ReadPointFArray(count);
}

RectangleF EmfPlusRecord::ReadRectangle() const {
  if (!Has(kShortCoordinates)) return Reader.ReadRectF();
  float values[4];
  for (float& value : values) value = Reader.Read<int16_t>();
  return {values[0], values[1], values[2], values[3]};
}

std::vector<RectangleF> EmfPlusRecord::ReadRectangles() const {
  int32_t count = Reader.Read<int32_t>();
  return Reader.ReadArray(count, Has(kShortCoordinates) ? 8 : 16, [this] { return ReadRectangle(); });
}

std::vector<PointF> EmfPlusRecord::ReadPoints() const {
  int32_t count = Reader.Read<int32_t>();
  return ReadEmfPlusPoints(Reader, count, Flags);
}

}  // namespace tavix
