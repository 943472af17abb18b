#pragma once

#include <cstdint>

#include "metafile/common/wmf_record_reader.h"

namespace tavix {

// The records of a WMF that mean something here; all others are passed over.
enum class WmfRecordType : uint16_t {
  EndOfFile = 0x0000,
  SaveState = 0x001E,
  CreatePalette = 0x00F7,
  SetBackgroundMode = 0x0102,
  SetMapMode = 0x0103,
  SetPenMix = 0x0104,
  SetPolygonFillMode = 0x0106,
  SetCharacterExtra = 0x0108,
  RestoreState = 0x0127,
  InvertRegion = 0x012A,
  PaintRegion = 0x012B,
  SelectClipRegion = 0x012C,
  SelectObject = 0x012D,
  SetTextAlignment = 0x012E,
  CreateDibPatternBrush = 0x0142,
  DeleteObject = 0x01F0,
  CreatePatternBrush = 0x01F9,
  SetBackgroundColor = 0x0201,
  SetTextColor = 0x0209,
  SetWindowOrigin = 0x020B,
  SetWindowExtent = 0x020C,
  SetViewportOrigin = 0x020D,
  SetViewportExtent = 0x020E,
  OffsetWindowOrigin = 0x020F,
  OffsetViewportOrigin = 0x0211,
  LineTo = 0x0213,
  MoveTo = 0x0214,
  OffsetClip = 0x0220,
  FillRegion = 0x0228,
  CreatePen = 0x02FA,
  CreateFont = 0x02FB,
  CreateBrush = 0x02FC,
  Polygon = 0x0324,
  Polyline = 0x0325,
  ScaleWindowExtent = 0x0410,
  ScaleViewportExtent = 0x0412,
  ExcludeClipRect = 0x0415,
  IntersectClipRect = 0x0416,
  Ellipse = 0x0418,
  Rectangle = 0x041B,
  SetPixel = 0x041F,
  FrameRegion = 0x0429,
  TextOut = 0x0521,
  PolyPolygon = 0x0538,
  RoundRect = 0x061C,
  PatternBlt = 0x061D,
  Escape = 0x0626,
  CreateRegion = 0x06FF,
  Arc = 0x0817,
  Pie = 0x081A,
  Chord = 0x0830,
  DibBitBlt = 0x0940,
  ExtendedTextOut = 0x0A32,
  DibStretchBlt = 0x0B41,
  StretchDib = 0x0F43
};

// Goes from record to record until `play_record(type)` returns false or a record does not fit the file. The reader then
// stands behind the record's size and type; where it is left makes no difference.
template <class PlayRecord>
void WalkWmfRecords(WmfRecordReader& reader, uint64_t records_start, PlayRecord play_record) {
  constexpr uint64_t kHeaderSize = 6;
  for (uint64_t start = records_start; start + kHeaderSize <= reader.Length();) {
    reader.SetPosition(start);
    uint64_t size = uint64_t{2} * reader.Read<uint32_t>();
    auto type = static_cast<WmfRecordType>(reader.Read<uint16_t>());
    if (size < kHeaderSize || size > reader.Length() - start) break;
    reader.StartRecord(start, size);
    if (!play_record(type)) break;
    start += size;
  }
}

}  // namespace tavix
