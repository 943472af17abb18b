#include "readers/linear/stacked_row_search.h"

#include "imaging/geometry.h"
#include "readers/common/pattern_scan_line.h"
#include "readers/location/edge_reader.h"
#include "readers/location/oriented_box.h"

namespace tavix {
namespace {

PointF GetMiddle(Point a, Point b) {
  return {static_cast<float>((1.0 * a.X + b.X) / 2), static_cast<float>((1.0 * a.Y + b.Y) / 2)};
}

// Reads the rows that lie along the way between the middles of two sides.
void ReadAlong(PointF first, PointF last, const ReaderSet& readers, ScanContext& context, ResultCollector& rows) {
  constexpr float kLeastLength = 70;  // as many modules; finer bars are not read
  constexpr float kReach = 2;         // a symbol of sixteen rows is about twice as high as wide
  constexpr float kMargin = 0.25f;    // for the quiet zones
  const float length = static_cast<float>(Geometry::Distance(first, last));
  if (length < kLeastLength || length > static_cast<float>(context.GetWidth() + context.GetHeight())) return;
  const PointF center{(first.X + last.X) / 2, (first.Y + last.Y) / 2};
  const double angle = Geometry::PerpendicularAngle(Geometry::GetLine(first, last).Angle);
  const OrientedBox box = FitBox(center, length / 2, kReach * length, angle);
  for (const EdgePattern& band : EdgeReader(box, context.Gray(), kMargin).ReadLowBands()) {
    for (const BarPattern& pattern : {band.Pattern, Reverse(band.Pattern)}) {
      for (bool mends_damage : {false, true}) {
        context.SetRowCombination(mends_damage);
        PatternScanLine line(context, rows, pattern);
        line.Corners = band.Band;
        readers.Run(line);
        if (!line.GetResults().empty()) break;
      }
      context.SetRowCombination(false);
    }
  }
}

}  // namespace

std::vector<ScanResult> ReadRowsAround(const ScanResult& row, ScanContext& context) {
  ResultCollector rows;
  if (!row.HasFourCorners()) return {};
  const ReaderSet readers = context.GetReaderSet().Select(BarCodeReadType::Code16K);
  const std::vector<Point>& corners = row.Points;
  // The corners don't tell along which sides the bars run.
  ReadAlong(GetMiddle(corners[0], corners[3]), GetMiddle(corners[1], corners[2]), readers, context, rows);
  ReadAlong(GetMiddle(corners[0], corners[1]), GetMiddle(corners[3], corners[2]), readers, context, rows);
  return rows.GetResults();
}

}  // namespace tavix
