#include "readers/location/strip_lines.h"

#include <algorithm>
#include <numbers>
#include <optional>
#include <vector>

#include "imaging/edge_map_builder.h"
#include "readers/location/bar_segment_sampler.h"

namespace tavix {
namespace {

constexpr double kPi = std::numbers::pi;

// What strips are read in: an area of a part of the picture.
struct StripArea {
  Rectangle Bounds;
  const Placement& PartPlacement;
  ScanDirection Direction;
  int QuietZone;
  PatternSeenSet Seen;
};

// Reads a strip in both directions, unless it crosses a symbol that was read already. The bars are taken to be as
// long as the area.
void AddStrip(const BarStrip& strip, StripArea& area, SymbolLines& symbols, SymbolLines::Lines& lines) {
  if (symbols.IsRead(area.PartPlacement.ToPicture(GetCenter(strip.Area)))) return;
  const bool is_row = area.Direction == ScanDirection::Rows;
  for (bool reversed : {false, true}) {
    BarPattern pattern = reversed ? Reverse(strip.Pattern) : strip.Pattern;
    if (!area.Seen.Add(pattern)) continue;
    auto get_corners = [&](ElementRange elements) {
      const PartOfWay part = FindPart(strip.Pattern, elements, reversed);
      Rectangle symbol = area.Bounds;
      const int length = is_row ? strip.Area.Width : strip.Area.Height;
      const int start = static_cast<int>(part.First * length);
      (is_row ? symbol.X : symbol.Y) = (is_row ? strip.Area.X : strip.Area.Y) + start;
      (is_row ? symbol.Width : symbol.Height) = static_cast<int>(part.Last * length) - start;
      return area.PartPlacement.ToPicture(GetCorners(symbol));
    };
    const int last = static_cast<int>(pattern.size()) - 2;
    symbols.AddSymbols(AddQuietZone(pattern, area.QuietZone), get_corners({1, last}), reversed, get_corners, lines,
                       area.Bounds.Height);
  }
}

// More than four times as wide as bars and spaces are on average: no single barcode.
bool HasWideSpace(const BarPattern& pattern) {
  int64_t length = 0;
  int widest = 0;
  for (size_t i = 1; i + 1 < pattern.size(); ++i) {
    length += pattern[i];
    if (i % 2 == 0) widest = std::max(widest, pattern[i]);
  }
  return widest > 4 * (length / static_cast<int64_t>(pattern.size() - 2));
}

}  // namespace

std::optional<ScanDirection> GetStripDirection(double angle) {
  constexpr double kTolerance = kPi / 12;
  if (Geometry::AngleBetween(angle, kPi / 2) <= kTolerance) return ScanDirection::Rows;
  if (Geometry::AngleBetween(angle, 0) <= kTolerance) return ScanDirection::Columns;
  return std::nullopt;
}

void AddStripLines(const GrayImage& part, const Placement& placement, ScanDirection direction, SymbolLines& symbols,
                   SymbolLines::Lines& lines) {
  bool upsample = BarSegmentSampler::NeedsUpsampling(part, direction);
  int quiet_zone = std::min(part.Width, part.Height);

  constexpr int kMinArea = 900;
  for (const Rectangle& bounds : EdgeMapBuilder::Build(part).FindRegions(part.Width, part.Height)) {
    if (GetArea(bounds) < kMinArea || symbols.IsRead(placement.ToPicture(GetCenter(bounds)))) continue;
    symbols.BeginRegion();
    StripArea area{bounds, placement, direction, quiet_zone, {}};
    auto read = [&](const BarStrip& strip) { AddStrip(strip, area, symbols, lines); };
    for (BarStrip& strip : BarSegmentSampler::SampleStrips(part, bounds, direction, {8, OtsuFilter, false, upsample})) {
      read(strip);
      strip.Pattern = DropFirstBar(strip.Pattern);
      if (HasBars(strip.Pattern)) read(strip);
    }
    for (const auto& style : {BarSegmentSampler::StripStyle{12, LocalContrastFilter}, {8, OtsuFilter, true}}) {
      for (const BarStrip& strip : BarSegmentSampler::SampleStrips(part, bounds, direction, style)) read(strip);
    }
  }

  symbols.BeginRegion();
  StripArea all{{}, placement, direction, quiet_zone, {}};
  const Rectangle whole{0, 0, part.Width, part.Height};
  for (const BarStrip& strip : BarSegmentSampler::SampleStrips(part, whole, direction, {8, OtsuFilter})) {
    all.Bounds = strip.Area;
    if (!HasWideSpace(strip.Pattern)) AddStrip(strip, all, symbols, lines);
  }
}

}  // namespace tavix
