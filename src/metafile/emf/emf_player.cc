#include "metafile/emf/emf_player.h"

#include "metafile/common/gdi_brush.h"
#include "metafile/common/gdi_font.h"
#include "metafile/common/gdi_pen.h"
#include "metafile/emf/emf_bitmap_records.h"
#include "metafile/emf/emf_drawing_records.h"
#include "metafile/emf/emf_text_records.h"

namespace tavix {

void EmfPlayer::PlayRecord(uint32_t type, EmfRecordReader& reader) {
  using enum EmfRecordType;
  switch (auto record = static_cast<EmfRecordType>(type)) {
    case PolyBezier:
    case Polygon:
    case Polyline:
    case PolyBezierTo:
    case PolylineTo:
    case PolyPolyline:
    case PolyPolygon:
    case SetPixel:
    case Ellipse:
    case Rectangle:
    case RoundRect:
    case Arc:
    case Chord:
    case Pie:
    case LineTo:
    case ArcTo:
    case PolyDraw:
    case FillRegion:
    case FrameRegion:
    case InvertRegion:
    case PaintRegion:
    case PolyBezier16:
    case Polygon16:
    case Polyline16:
    case PolyBezierTo16:
    case PolylineTo16:
    case PolyPolyline16:
    case PolyPolygon16:
    case PolyDraw16:
    case GradientFill:
      PlayDrawingRecord(record, reader, device_);
      break;
    case BitBlt:
    case StretchBlt:
    case StretchDibits:
    case AlphaBlend:
      PlayBitmapRecord(record, reader, device_);
      break;
    case TextOutA:
    case TextOutW:
    case PolyTextOutA:
    case PolyTextOutW:
    case SmallTextOut:
      PlayTextRecord(record, reader, device_);
      break;
    case SelectObject:
    case CreatePen:
    case CreateBrush:
    case DeleteObject:
    case CreatePalette:
    case CreateFont:
    case CreateMonoBrush:
    case CreatePatternBrush:
    case CreateExtendedPen:
      PlayObjectRecord(record, reader);
      break;
    case OffsetClip:
    case SetMetaRegion:
    case ExcludeClipRect:
    case IntersectClipRect:
    case BeginPath:
    case EndPath:
    case CloseFigure:
    case FillPath:
    case StrokeAndFillPath:
    case StrokePath:
    case SelectClipPath:
    case AbortPath:
    case SelectClipRegion:
      PlayPathOrClipRecord(record, reader);
      break;
    case AngleArc:
    case FloodFill:
    case MaskBlt:
    case ParallelogramBlt:
    case SetDibitsToDevice:
    case TransparentBlt:
      pass_.State.Context().HasUnsupportedRecords = true;
      break;
    default:
      PlayStateRecord(record, reader);
  }
}

void EmfPlayer::PlayStateRecord(EmfRecordType type, EmfRecordReader& reader) {
  GdiState& state = pass_.State;
  MetafileMapping& mapping = state.Mapping();
  switch (type) {
    case EmfRecordType::SetWindowExtent:
      mapping.SetWindowExtent(reader.ReadSizeL());
      break;
    case EmfRecordType::SetWindowOrigin:
      mapping.SetWindowOrigin(reader.ReadPointL());
      break;
    case EmfRecordType::SetViewportExtent:
      mapping.SetViewportExtent(reader.ReadSizeL());
      break;
    case EmfRecordType::SetViewportOrigin:
      mapping.SetViewportOrigin(reader.ReadPointL());
      break;
    case EmfRecordType::ScaleViewportExtent:
      mapping.ScaleViewportExtent(reader.ReadExtentScale());
      break;
    case EmfRecordType::ScaleWindowExtent:
      mapping.ScaleWindowExtent(reader.ReadExtentScale());
      break;
    case EmfRecordType::SetMapMode:
      mapping.SetMapMode(static_cast<MapMode>(reader.Read<int32_t>()));
      break;
    case EmfRecordType::SetWorldTransform:
      mapping.ModifyWorldTransform(reader.ReadXForm(), WorldTransformChange::Replace);
      break;
    case EmfRecordType::ModifyWorldTransform: {
      DrawingMatrix matrix = reader.ReadXForm();
      mapping.ModifyWorldTransform(matrix, static_cast<WorldTransformChange>(reader.Read<int32_t>()));
      break;
    }
    case EmfRecordType::SetBackgroundMode:
      state.BackgroundMode = reader.Read<int32_t>();
      break;
    case EmfRecordType::SetPolygonFillMode:
      state.PolygonFillMode = reader.Read<int32_t>();
      break;
    case EmfRecordType::SetPenMix:
      state.SetPenMix(reader.Read<int32_t>());
      break;
    case EmfRecordType::SetTextAlignment:
      state.TextAlignment = reader.Read<uint32_t>();
      break;
    case EmfRecordType::SetTextColor:
      state.TextColor = reader.ReadColorRef();
      break;
    case EmfRecordType::SetBackgroundColor:
      state.BackgroundColor = reader.ReadColorRef();
      break;
    case EmfRecordType::SetArcDirection:
      state.SetArcDirection(reader.Read<int32_t>());
      break;
    case EmfRecordType::MoveTo:
      state.CurrentPosition = reader.ReadPointL();
      break;
    case EmfRecordType::SaveState:
      pass_.SaveState();
      break;
    case EmfRecordType::RestoreState:
      pass_.RestoreState();
      break;
    default:
      break;
  }
}

void EmfPlayer::PlayObjectRecord(EmfRecordType type, EmfRecordReader& reader) {
  auto number = reader.Read<uint32_t>();
  PlaybackContext& context = pass_.State.Context();
  auto store = [&](auto object) { pass_.Objects.Store(number, std::make_shared<decltype(object)>(std::move(object))); };
  switch (type) {
    case EmfRecordType::SelectObject:
      pass_.State.Select(pass_.Objects.Find(number));
      break;
    case EmfRecordType::DeleteObject:
      pass_.Objects.Remove(number);
      break;
    case EmfRecordType::CreatePen:
      store(GdiPen::ReadEmf(reader));
      break;
    case EmfRecordType::CreateExtendedPen:
      store(GdiPen::ReadEmfExt(reader, context));
      break;
    case EmfRecordType::CreateBrush:
      store(GdiBrush::ReadEmf(reader));
      break;
    case EmfRecordType::CreateMonoBrush:
      store(GdiBrush::ReadEmfMono(reader, context));
      break;
    case EmfRecordType::CreatePatternBrush:
      store(GdiBrush::ReadEmfPattern(reader, context));
      break;
    case EmfRecordType::CreateFont:
      store(GdiFont::ReadEmf(reader));
      break;
    default:
      store(GdiPlaceholder());
  }
}

void EmfPlayer::PlayPathOrClipRecord(EmfRecordType type, EmfRecordReader& reader) {
  GdiState& state = pass_.State;
  switch (type) {
    case EmfRecordType::BeginPath:
      state.Path.Begin();
      break;
    case EmfRecordType::EndPath:
      state.Path.End();
      break;
    case EmfRecordType::AbortPath:
      state.Path.Abort();
      break;
    case EmfRecordType::CloseFigure:
      state.Path.CloseFigure();
      break;
    case EmfRecordType::FillPath:
      device_.FillPath();
      break;
    case EmfRecordType::StrokePath:
      device_.StrokePath();
      break;
    case EmfRecordType::StrokeAndFillPath:
      device_.StrokeAndFillPath();
      break;
    case EmfRecordType::SelectClipPath:
      device_.SelectClipPath(static_cast<RegionMode>(reader.Read<int32_t>()));
      break;
    case EmfRecordType::OffsetClip:
      state.OffsetClip(reader.ReadPointL());
      break;
    case EmfRecordType::SetMetaRegion:
      state.Clip.SetMetaRegion();
      break;
    case EmfRecordType::ExcludeClipRect:
      state.ExcludeFromClip(reader.ReadRectL());
      break;
    case EmfRecordType::IntersectClipRect:
      state.IntersectClip(reader.ReadRectL());
      break;
    default: {
      auto size = reader.Read<uint32_t>();
      auto mode = static_cast<RegionMode>(reader.Read<int32_t>());
      if (size != 0) {
        state.Clip.Combine(PolygonRegion::FromRegionData(reader.ReadBlock(size), state.Context()), mode);
      } else if (mode == RegionMode::Copy) {
        state.Clip.Reset();
      }
    }
  }
}

}  // namespace tavix
