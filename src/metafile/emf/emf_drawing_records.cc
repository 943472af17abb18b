#include "metafile/emf/emf_drawing_records.h"

#include "base/exception.h"
#include "metafile/emf/gradient_fill_mesh.h"

namespace tavix {
namespace {

constexpr uint64_t kBoundsSize = 16;  // the record's own idea of what it covers, which nobody needs

// Lines and curves that start at the current position, and leave it where they end.
std::vector<PointF> ContinueFromPosition(std::vector<PointF> points, GdiState& state) {
  points.insert(points.begin(), state.CurrentPosition);
  state.CurrentPosition = points.back();
  return points;
}

void PlayPointList(EmfRecordType type, std::vector<PointF> points, DrawingDeviceContext& device) {
  if (points.empty()) return;
  switch (type) {
    case EmfRecordType::PolyBezier:
    case EmfRecordType::PolyBezier16:
      device.PolyBezier(points);
      break;
    case EmfRecordType::PolyBezierTo:
    case EmfRecordType::PolyBezierTo16:
      device.PolyBezier(ContinueFromPosition(std::move(points), device.State()));
      break;
    case EmfRecordType::PolylineTo:
    case EmfRecordType::PolylineTo16:
      device.Polyline(ContinueFromPosition(std::move(points), device.State()));
      break;
    case EmfRecordType::Polygon:
    case EmfRecordType::Polygon16:
      device.Polygon(points);
      break;
    default:
      device.Polyline(points);
  }
}

// Each point has a type that says how it goes on from the last one.
void PlayPolyDraw(std::span<const PointF> points, std::span<const uint8_t> types, DrawingDeviceContext& device) {
  constexpr uint8_t kClosesFigure = 1, kLine = 2, kCurve = 4, kMove = 6;
  GdiState& state = device.State();
  for (size_t i = 0; i < points.size() && i < types.size(); ++i) {
    if ((types[i] & kMove) == kMove) {
      state.CurrentPosition = points[i];
      continue;
    }
    if (types[i] & kLine) {
      device.LineTo(points[i]);
    } else if (types[i] & kCurve) {
      if (i + 2 >= points.size() || i + 2 >= types.size()) {
        throw IndexOutOfRangeException("A curve of the metafile lacks its last points.");
      }
      const PointF curve[] = {state.CurrentPosition, points[i], points[i + 1], points[i + 2]};
      device.PolyBezier(curve);
      i += 2;
    } else {
      continue;
    }
    state.CurrentPosition = points[i];
    if (types[i] & kClosesFigure) state.Path.CloseFigure();
  }
}

void PlayRegion(EmfRecordType type, EmfRecordReader& reader, DrawingDeviceContext& device) {
  reader.Skip(kBoundsSize + sizeof(uint32_t));
  GdiState& state = device.State();
  auto read_brush = [&] {
    auto brush = device.Pass().Objects.Find<GdiBrush>(reader.Read<uint32_t>());
    return brush ? brush->CreateBrush(state) : nullptr;
  };
  switch (type) {
    case EmfRecordType::FillRegion: {
      std::shared_ptr<const DrawingBrush> brush = read_brush();
      device.FillRegion(GdiRegion::ReadEmf(reader), brush, nullptr);
      break;
    }
    case EmfRecordType::FrameRegion: {
      std::shared_ptr<const DrawingBrush> brush = read_brush();
      auto width = static_cast<float>(reader.Read<int32_t>());
      reader.Skip(4);
      if (brush) device.FillRegion(GdiRegion::ReadEmf(reader), nullptr, std::make_shared<DrawingPen>(brush, width));
      break;
    }
    case EmfRecordType::InvertRegion:
      device.FillRegion(GdiRegion::ReadEmf(reader), nullptr, std::make_shared<DrawingPen>(DrawingColor::Black, 1));
      break;
    default:
      device.FillRegion(GdiRegion::ReadEmf(reader), state.GetBrush(), nullptr);
  }
}

void PlayArc(EmfRecordType type, EmfRecordReader& reader, DrawingDeviceContext& device) {
  RectangleF bounds = reader.ReadRectL();
  PointF start = reader.ReadPointL();
  PointF end = reader.ReadPointL();
  if (type == EmfRecordType::Chord) {
    device.Chord(bounds, start, end);
  } else if (type == EmfRecordType::Pie) {
    device.Pie(bounds, start, end);
  } else {
    device.Arc(bounds, start, end);
    if (type == EmfRecordType::ArcTo) device.State().CurrentPosition = end;
  }
}

}  // namespace

void PlayDrawingRecord(EmfRecordType type, EmfRecordReader& reader, DrawingDeviceContext& device) {
  switch (type) {
    case EmfRecordType::PolyBezier:
    case EmfRecordType::Polygon:
    case EmfRecordType::Polyline:
    case EmfRecordType::PolyBezierTo:
    case EmfRecordType::PolylineTo:
      reader.Skip(kBoundsSize);
      PlayPointList(type, reader.ReadPointLArray(reader.Read<int32_t>()), device);
      break;
    case EmfRecordType::PolyBezier16:
    case EmfRecordType::Polygon16:
    case EmfRecordType::Polyline16:
    case EmfRecordType::PolyBezierTo16:
    case EmfRecordType::PolylineTo16:
      reader.Skip(kBoundsSize);
      PlayPointList(type, reader.ReadPointSArray(reader.Read<int32_t>()), device);
      break;
    case EmfRecordType::PolyPolyline:
      reader.Skip(kBoundsSize);
      device.PolyPolyline(reader.ReadPolyPolygonL());
      break;
    case EmfRecordType::PolyPolyline16:
      reader.Skip(kBoundsSize);
      device.PolyPolyline(reader.ReadPolyPolygonS());
      break;
    case EmfRecordType::PolyPolygon:
      reader.Skip(kBoundsSize);
      device.PolyPolygon(reader.ReadPolyPolygonL());
      break;
    case EmfRecordType::PolyPolygon16:
      reader.Skip(kBoundsSize);
      device.PolyPolygon(reader.ReadPolyPolygonS());
      break;
    case EmfRecordType::PolyDraw:
    case EmfRecordType::PolyDraw16: {
      reader.Skip(kBoundsSize);
      auto count = reader.Read<int32_t>();
      std::vector<PointF> points =
          type == EmfRecordType::PolyDraw ? reader.ReadPointLArray(count) : reader.ReadPointSArray(count);
      PlayPolyDraw(points, reader.ReadNumbers<uint8_t>(count), device);
      break;
    }
    case EmfRecordType::SetPixel: {
      PointF point = reader.ReadPointL();
      device.SetPixel(point, reader.ReadColorRef());
      break;
    }
    case EmfRecordType::Ellipse:
      device.Ellipse(reader.ReadRectL());
      break;
    case EmfRecordType::Rectangle:
      device.Rectangle(reader.ReadRectL());
      break;
    case EmfRecordType::RoundRect: {
      RectangleF rectangle = reader.ReadRectL();
      device.RoundRect(rectangle, reader.ReadSizeL());
      break;
    }
    case EmfRecordType::Arc:
    case EmfRecordType::ArcTo:
    case EmfRecordType::Chord:
    case EmfRecordType::Pie:
      PlayArc(type, reader, device);
      break;
    case EmfRecordType::LineTo: {
      PointF end = reader.ReadPointL();
      device.LineTo(end);
      device.State().CurrentPosition = end;
      break;
    }
    case EmfRecordType::GradientFill:
      device.Pass().Add(ReadGradientFill(reader, device.State().Context()));
      break;
    default:
      PlayRegion(type, reader, device);
  }
}

}  // namespace tavix
