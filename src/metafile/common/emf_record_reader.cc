#include "metafile/common/emf_record_reader.h"

#include "base/utf.h"

namespace tavix {

PointF EmfRecordReader::ReadPointL() {
  auto x = static_cast<float>(Read<int32_t>());
  return {x, static_cast<float>(Read<int32_t>())};
}

SizeF EmfRecordReader::ReadSizeL() {
  PointF size = ReadPointL();
  return {size.X, size.Y};
}

PointF EmfRecordReader::ReadPointF() {
  auto x = Read<float>();
  return {x, Read<float>()};
}

RectangleF EmfRecordReader::ReadRectL() {
  PointF corner = ReadPointL();
  PointF opposite = ReadPointL();
  return RectangleF::FromEdges(std::min(corner.X, opposite.X), std::min(corner.Y, opposite.Y),
                               std::max(corner.X, opposite.X), std::max(corner.Y, opposite.Y));
}

RectangleF EmfRecordReader::ReadRectF() {
  PointF corner = ReadPointF();
  PointF size = ReadPointF();
  return {corner.X, corner.Y, size.X, size.Y};
}

DrawingColor EmfRecordReader::ReadArgb() { return {Read<uint32_t>()}; }

DrawingMatrix EmfRecordReader::ReadXForm() {
  float values[6];
  for (float& value : values) value = Read<float>();
  return {values[0], values[1], values[2], values[3], values[4], values[5]};
}

ExtentScale EmfRecordReader::ReadExtentScale() {
  ExtentScale scale;
  scale.XNumerator = Read<int32_t>();
  scale.XDenominator = Read<int32_t>();
  scale.YNumerator = Read<int32_t>();
  scale.YDenominator = Read<int32_t>();
  return scale;
}

template <typename Coordinate>
std::vector<PointF> EmfRecordReader::ReadPoints(int64_t count) {
  return ReadArray(count, 2 * sizeof(Coordinate), [this] {
    auto x = static_cast<float>(Read<Coordinate>());
    return PointF{x, static_cast<float>(Read<Coordinate>())};
  });
}

std::vector<PointF> EmfRecordReader::ReadPointLArray(int64_t count) { return ReadPoints<int32_t>(count); }
std::vector<PointF> EmfRecordReader::ReadPointSArray(int64_t count) { return ReadPoints<int16_t>(count); }
std::vector<PointF> EmfRecordReader::ReadPointFArray(int64_t count) { return ReadPoints<float>(count); }

template <typename Coordinate>
std::vector<std::vector<PointF>> EmfRecordReader::ReadPolyPolygon() {
  int32_t count = Read<int32_t>();
  Skip(sizeof(int32_t));  // the points of all lists together
  std::vector<std::vector<PointF>> lists;
  for (int32_t points : ReadNumbers<int32_t>(count)) lists.push_back(ReadPoints<Coordinate>(points));
  return lists;
}

std::vector<std::vector<PointF>> EmfRecordReader::ReadPolyPolygonL() { return ReadPolyPolygon<int32_t>(); }
std::vector<std::vector<PointF>> EmfRecordReader::ReadPolyPolygonS() { return ReadPolyPolygon<int16_t>(); }

std::u16string EmfRecordReader::ReadUtf16String(uint64_t count) {
  std::span<const uint8_t> bytes = ReadBlock(2 * count);
  std::u16string units((bytes.size() + 1) / 2, u'\uFFFD');  // half a unit at the end is not valid
  std::copy_n(bytes.data(), bytes.size() / 2 * 2, reinterpret_cast<uint8_t*>(units.data()));
  std::u16string text;
  text.reserve(units.size());
  for (size_t i = 0; i < units.size();) {
    char32_t code_point = NextCodePoint(units, i);
    bool is_lone_surrogate = code_point >= 0xD800 && code_point < 0xE000;
    AppendCodePoint(text, is_lone_surrogate ? U'\uFFFD' : code_point);
  }
  return text;
}

std::u16string EmfRecordReader::ReadByteString(uint64_t count) {
  std::span<const uint8_t> bytes = ReadBlock(count);
  return {bytes.begin(), bytes.end()};
}

}  // namespace tavix
