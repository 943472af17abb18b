#include "readers/location/supplement_lines.h"

#include <span>

#include "imaging/geometry.h"
#include "readers/bars/bar_frame.h"
#include "readers/bars/edge_reader.h"
#include "readers/common/place_index.h"
#include "readers/location/edge_lines.h"
#include "readers/location/placement.h"

namespace tavix {
namespace {

// The place behind a symbol where an add-on begins, as high as the symbol. `reversed`: as in the symbol's scan line.
OrientedBox FindPlaceBehind(const ScanResult& symbol, bool reversed, const GrayImage& picture) {
  constexpr float kMeanWidth = 1.57f;  // of bars and spaces, in modules: nearly the same for all articles
  constexpr float kStart = 7;          // modules behind the last bar
  constexpr float kWidth = 20;         // modules of two digits
  const BarFrame frame = FindBarFrame(std::span<const Point, 4>(symbol.Points), picture);
  const PointF start = reversed ? frame.Last : frame.First;
  const PointF end = reversed ? frame.First : frame.Last;
  const float modules = kMeanWidth * static_cast<float>(symbol.EndIndex - symbol.StartIndex + 1);
  const float way = 1 + (kStart + kWidth / 2) / modules;
  const PointF center{start.X + way * (end.X - start.X), start.Y + way * (end.Y - start.Y)};
  const float module = static_cast<float>(Geometry::Distance(start, end)) / modules;
  return FitBox(center, kWidth / 2 * module, static_cast<float>(frame.BarLength / 2),
                Geometry::PerpendicularAngle(Geometry::GetLine(start, end).Angle));
}

}  // namespace

void AddSupplementLines(const SymbolLines::Lines& read, SymbolLines& symbols, SymbolLines::Lines& lines) {
  using enum BarCodeReadType;
  const ScanContext& context = symbols.Context();
  if (!HasAny(context.GetReadTypeMask(), Supplement)) return;
  PlaceIndex articles;
  PlaceIndex add_ons;
  for (const PatternScanLine& line : read) {
    for (const ScanResult& result : line.GetResults()) {
      if (result.ReadType == Supplement) add_ons.Add(result.Points);
    }
  }
  for (const PatternScanLine& line : read) {
    if (context.IsTimeUp()) break;
    for (const ScanResult& result : line.GetResults()) {
      if (!HasAny(result.ReadType, EAN13 | EAN8 | UPCE)) continue;
      if (articles.FindAround(GetCenter(result.GetBounds()))) continue;
      articles.Add(result.Points);
      const OrientedBox box = FindPlaceBehind(result, line.Reversed, context.Gray());
      if (add_ons.FindAround(GetCenter(box.Corners))) continue;
      symbols.BeginRegion();
      constexpr float kMargin = 2.5f;  // widths of the box: five digits have 47 modules
      PatternSeenSet seen;
      AddEdgeLines(EdgeReader(box, context.Gray(), kMargin).Read(), box.Angle, context.Gray(), kWholePicture, seen,
                   symbols, lines);
    }
  }
  DropUnread(lines);
}

}  // namespace tavix
