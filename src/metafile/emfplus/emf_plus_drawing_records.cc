#include "metafile/emfplus/emf_plus_drawing_records.h"

#include <span>

#include "metafile/common/shape_outlines.h"

namespace tavix {
namespace {

using Brush = std::shared_ptr<const DrawingBrush>;

constexpr uint16_t kIsClosed = 0x2000;   // DrawLines
constexpr uint16_t kIsWinding = 0x2000;  // FillClosedCurve

void Fill(DrawingPath path, const Brush& brush, EmfPlusPass& pass) {
  if (brush) pass.Picture.Add(std::make_shared<PathElement>(std::move(path), brush));
}

void Stroke(DrawingPath path, uint32_t pen_id, EmfPlusPass& pass) {
  const auto* pen = pass.Objects.Find<EmfPlusPen>(pen_id);
  if (!pen) return;
  if (!pen->IsComplete) pass.Context.HasUnsupportedRecords = true;
  if (pen->Pen) pass.Picture.Add(std::make_shared<PathElement>(std::move(path), nullptr, pen->Pen));
}

// A copy of a path that an object holds: a record of a few bytes may draw one of any size.
DrawingPath Copy(const DrawingPath& path, EmfPlusPass& pass) {
  pass.Context.RequirePoints(path.Points().size());
  return path;
}

DrawingPath OutlineOf(std::span<const RectangleF> rectangles) {
  DrawingPath path;
  path.SetFillType(canvas::FillType::Winding);  // overlaps are filled too
  for (const RectangleF& rectangle : rectangles) path.AddRectangle(rectangle);
  return path;
}

EllipticArc ReadArc(const EmfPlusRecord& record) {
  auto start = record.Reader.Read<float>();
  auto sweep = record.Reader.Read<float>();
  return {record.ReadRectangle(), start, sweep};
}

DrawingPath ReadClosedCurve(const EmfPlusRecord& record) {
  auto tension = record.Reader.Read<float>();
  std::vector<PointF> points = record.ReadPoints();
  return points.empty() ? DrawingPath() : ShapeOutlines::ClosedCurve(points, tension);
}

DrawingPath ReadCurve(const EmfPlusRecord& record) {
  auto tension = record.Reader.Read<float>();
  uint64_t first = record.Reader.Read<uint32_t>();
  uint64_t segments = record.Reader.Read<uint32_t>();
  auto count = record.Reader.Read<int32_t>();
  std::vector<PointF> points = ReadEmfPlusPoints(record.Reader, count, record.Flags & kShortCoordinates);
  if (first + segments + 1 > points.size()) return {};
  return ShapeOutlines::Curve(points, first, segments, tension);
}

void DrawImage(const EmfPlusRecord& record, EmfPlusPass& pass) {
  const auto* image = pass.Objects.Find<EmfPlusImage>(record.ObjectId());
  if (!image) return;
  std::shared_ptr<const DrawingElement> content = image->Picture.Content;
  RectangleF whole;
  if (image->Bitmap) {
    whole = {0, 0, static_cast<float>(image->Bitmap->Width()), static_cast<float>(image->Bitmap->Height())};
    content = std::make_shared<ImageElement>(image->Bitmap, whole);
  } else if (!content || !pass.Context.PictureUses.MayUse(image->Picture.Content)) {
    return;
  }

  record.Reader.Skip(4);  // changes of its colors
  auto unit = static_cast<EmfPlusUnit>(record.Reader.Read<uint32_t>());
  RectangleF source = pass.Units.ToPixels(record.Reader.ReadRectF(), unit);
  if (source.Width == 0 || source.Height == 0) return;
  auto placed = std::make_shared<GroupElement>();
  placed->Transform = record.Type == EmfPlusRecordType::DrawImage
                          ? DrawingMatrix::FromRectToRect(source, record.ReadRectangle())
                          : DrawingMatrix::FromRectToParallelogram(source, record.ReadPoints());
  if (source != whole) placed->Clip = std::make_shared<DrawingPath>(DrawingPath::FromRectangle(source));
  placed->Children.push_back(std::move(content));
  pass.Picture.Add(placed);
}

void Clear(const EmfPlusRecord& record, EmfPlusPass& pass) {
  DrawingColor color = record.Reader.ReadArgb();
  if (color == DrawingColor::Transparent) {
    pass.Picture.Reset();
  } else {
    pass.Picture.Reset(pass.Area, color);
  }
}

// Those that read what they fill with first.
void FillShape(const EmfPlusRecord& record, EmfPlusPass& pass) {
  Brush brush = pass.ReadBrush(record);
  switch (record.Type) {
    case EmfPlusRecordType::FillRects:
      Fill(OutlineOf(record.ReadRectangles()), brush, pass);
      break;
    case EmfPlusRecordType::FillPolygon:
      Fill(ShapeOutlines::Polyline(record.ReadPoints(), true), brush, pass);
      break;
    case EmfPlusRecordType::FillEllipse:
      Fill(ShapeOutlines::Ellipse(record.ReadRectangle()), brush, pass);
      break;
    case EmfPlusRecordType::FillPie:
      Fill(ShapeOutlines::Pie(ReadArc(record)), brush, pass);
      break;
    case EmfPlusRecordType::FillClosedCurve: {
      DrawingPath curve = ReadClosedCurve(record);
      if (record.Has(kIsWinding)) curve.SetFillType(canvas::FillType::Winding);
      Fill(std::move(curve), brush, pass);
      break;
    }
    case EmfPlusRecordType::FillRegion:
      if (const auto* region = pass.Objects.Find<PolygonRegion>(record.ObjectId())) {
        Fill(Copy(region->ToPath(), pass), brush, pass);
      }
      break;
    case EmfPlusRecordType::FillPath:
      if (const auto* path = pass.Objects.Find<DrawingPath>(record.ObjectId())) Fill(Copy(*path, pass), brush, pass);
      break;
    default:
      break;
  }
}

}  // namespace

void PlayEmfPlusDrawingRecord(const EmfPlusRecord& record, EmfPlusPass& pass) {
  uint8_t pen = record.ObjectId();
  switch (record.Type) {
    case EmfPlusRecordType::Clear:
      Clear(record, pass);
      break;
    case EmfPlusRecordType::DrawRects:
      Stroke(OutlineOf(record.ReadRectangles()), pen, pass);
      break;
    case EmfPlusRecordType::DrawLines:
      Stroke(ShapeOutlines::Polyline(record.ReadPoints(), record.Has(kIsClosed)), pen, pass);
      break;
    case EmfPlusRecordType::DrawEllipse:
      Stroke(ShapeOutlines::Ellipse(record.ReadRectangle()), pen, pass);
      break;
    case EmfPlusRecordType::DrawPie:
      Stroke(ShapeOutlines::Pie(ReadArc(record)), pen, pass);
      break;
    case EmfPlusRecordType::DrawArc:
      Stroke(ShapeOutlines::Arc(ReadArc(record)), pen, pass);
      break;
    case EmfPlusRecordType::DrawPath:
      if (const auto* path = pass.Objects.Find<DrawingPath>(record.ObjectId())) {
        Stroke(Copy(*path, pass), record.Reader.Read<uint32_t>(), pass);
      }
      break;
    case EmfPlusRecordType::DrawClosedCurve:
      Stroke(ReadClosedCurve(record), pen, pass);
      break;
    case EmfPlusRecordType::DrawCurve:
      Stroke(ReadCurve(record), pen, pass);
      break;
    case EmfPlusRecordType::DrawBeziers:
      Stroke(ShapeOutlines::PolyBezier(record.ReadPoints()), pen, pass);
      break;
    case EmfPlusRecordType::DrawImage:
    case EmfPlusRecordType::DrawImagePoints:
      DrawImage(record, pass);
      break;
    default:
      FillShape(record, pass);
  }
}

}  // namespace tavix
