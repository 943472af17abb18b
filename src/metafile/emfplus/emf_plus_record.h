#pragma once

#include <cstdint>
#include <vector>

#include "metafile/common/emf_record_reader.h"

namespace tavix {

enum class EmfPlusRecordType : uint16_t {
  Header = 0x4001,
  EndOfFile = 0x4002,
  GetDC = 0x4004,
  Object = 0x4008,
  Clear = 0x4009,
  FillRects = 0x400A,
  DrawRects = 0x400B,
  FillPolygon = 0x400C,
  DrawLines = 0x400D,
  FillEllipse = 0x400E,
  DrawEllipse = 0x400F,
  FillPie = 0x4010,
  DrawPie = 0x4011,
  DrawArc = 0x4012,
  FillRegion = 0x4013,
  FillPath = 0x4014,
  DrawPath = 0x4015,
  FillClosedCurve = 0x4016,
  DrawClosedCurve = 0x4017,
  DrawCurve = 0x4018,
  DrawBeziers = 0x4019,
  DrawImage = 0x401A,
  DrawImagePoints = 0x401B,
  DrawString = 0x401C,
  Save = 0x4025,
  Restore = 0x4026,
  BeginContainer = 0x4027,
  BeginContainerNoParams = 0x4028,
  EndContainer = 0x4029,
  SetWorldTransform = 0x402A,
  ResetWorldTransform = 0x402B,
  MultiplyWorldTransform = 0x402C,
  TranslateWorldTransform = 0x402D,
  ScaleWorldTransform = 0x402E,
  RotateWorldTransform = 0x402F,
  SetPageTransform = 0x4030,
  ResetClip = 0x4031,
  SetClipRect = 0x4032,
  SetClipPath = 0x4033,
  SetClipRegion = 0x4034,
  OffsetClip = 0x4035,
  DrawDriverString = 0x4036
};

// How coordinates are stored: bits in the flags of records and of path objects.
enum EmfPlusCoordinates : uint16_t {
  kRelativeCoordinates = 0x0800,  // points only: one or two bytes, the way from the point before
  kShortCoordinates = 0x4000      // 16 bits; else floats
};

// At most `count` points, fewer where the record ends.
std::vector<PointF> ReadEmfPlusPoints(EmfRecordReader& reader, int64_t count, uint16_t flags);

// An EMF+ record behind its header.
struct EmfPlusRecord {
  EmfPlusRecordType Type;
  uint16_t Flags;     // what a bit means depends on the type
  uint32_t DataSize;  // as the record claims; the reader knows where it really ends
  EmfRecordReader& Reader;

  bool Has(uint16_t flag) const { return (Flags & flag) != 0; }
  // Of the path, pen, image, font ... that the record uses.
  uint8_t ObjectId() const { return static_cast<uint8_t>(Flags); }

  RectangleF ReadRectangle() const;
  // A count, then so many of them.
  std::vector<RectangleF> ReadRectangles() const;
  std::vector<PointF> ReadPoints() const;
};

}  // namespace tavix
