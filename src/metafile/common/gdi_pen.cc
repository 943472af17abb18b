#include "metafile/common/gdi_pen.h"

#include <string>

#include "base/exception.h"
#include "metafile/common/gdi_state.h"
#include "metafile/common/record_bitmap.h"

namespace tavix {
namespace {

constexpr uint32_t kDashMask = 0xF, kCapMask = 0xF00, kJoinMask = 0xF000;
constexpr uint32_t kNoLine = 5, kOwnDashes = 7;

LineCap CapOf(uint32_t style) {
  switch (style & kCapMask) {
    case 0x000:
      return LineCap::Round;
    case 0x100:
      return LineCap::Square;
    case 0x200:
      return LineCap::Flat;
  }
  throw InvalidOperationException("A pen of the metafile has the style " + std::to_string(style) +
                                  ", whose line ends are unknown.");
}

LineJoin JoinOf(uint32_t style) {
  switch (style & kJoinMask) {
    case 0x0000:
      return LineJoin::Round;
    case 0x1000:
      return LineJoin::Bevel;
    case 0x2000:
      return LineJoin::Miter;
  }
  throw InvalidOperationException("A pen of the metafile has the style " + std::to_string(style) +
                                  ", whose corners are unknown.");
}

}  // namespace

GdiPen::GdiPen(DrawingColor color) : color_(color), style_(color == DrawingColor::Empty ? kNoLine : 0) {}

GdiPen::GdiPen(uint32_t style, int32_t width, DrawingColor color)
    : color_(color), style_(style), width_(width > 0 ? static_cast<float>(width) : 1) {}

GdiPen GdiPen::ReadEmf(EmfRecordReader& reader) {
  auto style = reader.Read<uint32_t>();
  auto width = reader.Read<int32_t>();
  reader.Skip(4);
  return {style, width, reader.ReadColorRef()};
}

GdiPen GdiPen::ReadWmf(WmfRecordReader& reader) {
  auto style = reader.Read<uint16_t>();
  auto width = reader.Read<int16_t>();
  reader.Skip(2);
  return {style, width, reader.ReadColorRef()};
}

GdiPen GdiPen::ReadEmfExt(EmfRecordReader& reader, PlaybackContext& context) {
  constexpr uint32_t kSolid = 0, kHatched = 2, kPattern = 6;
  reader.Skip(4);
  auto info_size = reader.Read<uint32_t>();
  reader.Skip(4);
  auto rows_size = reader.Read<uint32_t>();
  auto style = reader.Read<uint32_t>();
  auto width = reader.Read<int32_t>();
  auto brush = reader.Read<uint32_t>();
  DrawingColor color = reader.ReadColorRef();
  if (brush != kSolid && brush != kHatched) color = DrawingColor::Black;

  GdiPen pen(style, width, color);
  pen.hatch_ = reader.Read<int32_t>();
  pen.is_hatched_ = (brush & kHatched) != 0;
  pen.dashes_ = reader.ReadNumbers<int32_t>(reader.Read<int32_t>());
  if (brush == kPattern) {
    reader.Skip(4);
    std::span<const uint8_t> info = reader.ReadBlock(info_size);
    pen.pattern_ = RecordBitmap(info, reader.ReadBlock(rows_size)).Decode(context);
  }
  return pen;
}

std::shared_ptr<const DrawingBrush> GdiPen::CreateBrush(DrawingColor background) const {
  if (pattern_) return std::make_shared<TextureBrush>(pattern_);
  if (is_hatched_) return std::make_shared<HatchBrush>(hatch_, color_, background);
  return std::make_shared<SolidBrush>(color_);
}

std::shared_ptr<const DrawingPen> GdiPen::CreatePen(const GdiState& state) const {
  uint32_t dash_style = style_ & kDashMask;
  if (dash_style == kNoLine) return nullptr;
  auto pen = std::make_shared<DrawingPen>(CreateBrush(state.GetBackgroundColor()), width_);
  if (dash_style <= static_cast<uint32_t>(DashStyle::DashDotDot)) {
    pen->SetDashStyle(static_cast<DashStyle>(dash_style));
  } else if (dash_style == kOwnDashes) {
    state.Context().RequireMemory(static_cast<int64_t>(dashes_.size() * sizeof(float)));
    std::vector<float> dashes;
    dashes.reserve(dashes_.size());
    for (int32_t length : dashes_) dashes.push_back(static_cast<float>(length) / width_);
    pen->SetDashPattern(std::move(dashes));
  }
  pen->StartCap = pen->EndCap = CapOf(style_);
  pen->Join = JoinOf(style_);
  return pen;
}

}  // namespace tavix
