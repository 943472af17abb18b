#include "readers/location/linear_locator.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <numbers>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "imaging/edge_map_builder.h"
#include "imaging/geometry.h"
#include "imaging/gray_image_ops.h"
#include "imaging/image_binarizer.h"
#include "imaging/image_enhancer.h"
#include "imaging/image_resizer.h"
#include "imaging/scale_space_detector.h"
#include "readers/common/attempt.h"
#include "readers/common/result_geometry.h"
#include "readers/location/bar_pattern_extractor.h"
#include "readers/location/bar_region_detector.h"
#include "readers/location/bar_segment_sampler.h"
#include "readers/location/quiet_zone_meter.h"
#include "readers/location/region_finder.h"

namespace tavix {
namespace {

constexpr double kPi = std::numbers::pi;

// The way across bars that lie close to an axis.
std::optional<ScanDirection> GetScanDirection(double angle, double tolerance) {
  if (Geometry::AngleBetween(angle, kPi / 2) <= tolerance) return ScanDirection::Rows;
  if (Geometry::AngleBetween(angle, 0) <= tolerance) return ScanDirection::Columns;
  return std::nullopt;
}

// Leads from a part of the picture, which may have been enlarged, back to the picture.
struct Placement {
  Point Origin;
  float ScaleX = 1;  // pixels of the picture for one of the part
  float ScaleY = 1;

  Point ToPicture(Point point) const {
    Point scaled = Geometry::RoundToEven({point.X * ScaleX, point.Y * ScaleY});
    return {Origin.X + scaled.X, Origin.Y + scaled.Y};
  }
  Rectangle ToPicture(const Rectangle& area) const {
    Point top_left = ToPicture(area.Location());
    Point bottom_right = ToPicture(Point{area.Right(), area.Bottom()});
    return Rectangle::FromEdges(top_left.X, top_left.Y, bottom_right.X, bottom_right.Y);
  }
  Quadrilateral ToPicture(const Quadrilateral& corners) const {
    return {ToPicture(corners.TopLeft), ToPicture(corners.TopRight), ToPicture(corners.BottomLeft),
            ToPicture(corners.BottomRight)};
  }
};

Quadrilateral GetCorners(const Rectangle& area) {
  int right = area.Right() - 1;
  int bottom = area.Bottom() - 1;
  return {{area.X, area.Y}, {right, area.Y}, {area.X, bottom}, {right, bottom}};
}

class Locator {
 public:
  Locator(ScanContext& context, ScanLineSource& source) : context_(context), source_(source) {}

  void Run() {
    std::vector<Lines> blocks;
    for (const RegionRect& region : FindBarRegions(context_.Gray())) {
      if (context_.IsTimeUp()) break;
      Rectangle rect = GrayImageOps::ClipRectangle(context_.Gray(), region.Rect);
      if (rect.Width <= 0 || rect.Height <= 0) continue;
      if (region.Scale > 1 && IsRead({rect.X + rect.Width / 2, rect.Y + rect.Height / 2})) continue;
      GrayImage crop = GrayImageOps::Crop(context_.Gray(), rect);
      if (region.Scale > 1) crop = GrayImageOps::DownsampleBlockMean(crop, region.Scale);
      Placement placement{rect.Location(), static_cast<float>(region.Scale), static_cast<float>(region.Scale)};
      if (region.Standalone) {
        AddBlock(blocks, [&](Lines& lines) { ReadStandalone(crop, placement, region.Angle, lines); });
      } else {
        found_.clear();
        AddBlock(blocks, [&](Lines& lines) { ReadCandidates(crop, placement, region.Angle, lines); });
        AddBlock(blocks, [&](Lines& lines) { ReadStrips(crop, placement, region.Angle, lines); });
      }
    }
    for (auto block = blocks.rbegin(); block != blocks.rend(); ++block) {
      std::move(block->begin(), block->end(), std::back_inserter(source_.Lines));
    }
  }

 private:
  using Lines = std::vector<PatternScanLine>;

  // A pass that fails adds nothing.
  template <typename Pass>
  static void AddBlock(std::vector<Lines>& blocks, Pass pass) {
    Lines lines;
    if (!Attempt([&] { pass(lines); })) blocks.push_back(std::move(lines));
  }

  PatternScanLine MakeLine(BarPattern pattern, const Quadrilateral& corners, bool reversed) {
    PatternScanLine line(context_, source_.Results, std::move(pattern));
    line.Corners = corners;
    line.Reversed = reversed;
    line.RegionTag = region_tag_;
    return line;
  }

  void Offer(PatternScanLine& line) { context_.GetReaderSet().Run(line); }

  // --- Strips straight across the bars

  void OfferStrip(const BarPattern& pattern, const Quadrilateral& corners, int quiet_zone, bool reversed,
                  const Rectangle& area, Lines& lines) {
    PatternScanLine line = MakeLine(AddQuietZones(pattern, quiet_zone, quiet_zone), corners, reversed);
    line.RegionOrigin = area.Location();
    line.RegionHeight = static_cast<float>(area.Height);
    Offer(line);
    lines.push_back(std::move(line));
  }

  // A block of bars that fills its rectangle.
  void ReadStandalone(const GrayImage& block, const Placement& placement, double angle, Lines& lines) {
    std::optional<ScanDirection> direction = GetScanDirection(angle, kPi / 10);
    if (!direction) return;
    ++region_tag_;
    PatternSeenSet seen;
    int quiet_zone = std::min(context_.GetWidth(), context_.GetHeight());
    for (const BarStrip& strip : BarSegmentSampler::SampleStrips(block, *direction, {8, OtsuFilter})) {
      Quadrilateral corners = placement.ToPicture(GetCorners(strip.Area));
      for (bool reversed : {false, true}) {
        BarPattern pattern = reversed ? Reverse(strip.Pattern) : strip.Pattern;
        if (seen.Add(pattern)) OfferStrip(pattern, corners, quiet_zone, reversed, {}, lines);
      }
    }
  }

  // Looks for the bars once more, area by area, and reads strips in three ways.
  void ReadStrips(const GrayImage& crop, const Placement& placement, double angle, Lines& lines) {
    std::optional<ScanDirection> direction = GetScanDirection(angle, kPi / 12);
    if (!direction) return;
    bool upsample = BarSegmentSampler::NeedsUpsampling(crop, *direction);
    int quiet_zone = std::min(crop.Width, crop.Height);
    PatternSeenSet seen_in_crop;

    auto offer = [&](const BarPattern& pattern, const Rectangle& strip, bool reversed, const Rectangle& area) {
      Lines made;
      OfferStrip(pattern, placement.ToPicture(GetCorners(strip)), quiet_zone, reversed, placement.ToPicture(area), made);
      if (!RepeatsFound(made.front())) lines.push_back(std::move(made.front()));
    };

    constexpr int kMinArea = 900;
    for (const Rectangle& area : EdgeMapBuilder::Build(crop).FindRegions(crop.Width, crop.Height)) {
      if (int64_t{area.Width} * area.Height < kMinArea) continue;
      ++region_tag_;
      PatternSeenSet seen;
      auto try_pattern = [&](const BarPattern& pattern, const Rectangle& strip, bool reversed) {
        if (!HasBars(pattern) || !seen.Add(pattern)) return;
        seen_in_crop.Add(pattern);
        offer(pattern, {area.X + strip.X, area.Y + strip.Y, strip.Width, strip.Height}, reversed, area);
      };

      GrayImage bars = GrayImageOps::Crop(crop, area);
      for (const BarStrip& strip : SampleEnlarged(bars, *direction, upsample)) {
        try_pattern(strip.Pattern, strip.Area, false);
        try_pattern(DropFirstBar(strip.Pattern), strip.Area, false);
        try_pattern(Reverse(strip.Pattern), strip.Area, true);
      }
      for (const auto& style : {BarSegmentSampler::StripStyle{12, LocalContrastFilter}, {8, OtsuFilter, true}}) {
        for (const BarStrip& strip : BarSegmentSampler::SampleStrips(bars, *direction, style)) {
          try_pattern(strip.Pattern, strip.Area, false);
        }
      }
    }

    ++region_tag_;
    for (const BarStrip& strip : BarSegmentSampler::SampleStrips(crop, *direction, {8, OtsuFilter})) {
      if (HasWideSpace(strip.Pattern)) continue;
      Rectangle area{strip.Area.X, strip.Area.Y, strip.Area.Width, crop.Height};
      for (bool reversed : {false, true}) {
        BarPattern pattern = reversed ? Reverse(strip.Pattern) : strip.Pattern;
        if (seen_in_crop.Add(pattern)) offer(pattern, strip.Area, reversed, area);
      }
    }
  }

  // Fine bars are read at twice their width.
  static std::vector<BarStrip> SampleEnlarged(const GrayImage& bars, ScanDirection direction, bool enlarge) {
    if (!enlarge) return BarSegmentSampler::SampleStrips(bars, direction, {8, OtsuFilter});
    bool is_row = direction == ScanDirection::Rows;
    GrayImage wide = ImageResizer::ResizeBilinear(bars, bars.Width * (is_row ? 2 : 1), bars.Height * (is_row ? 1 : 2));
    std::vector<BarStrip> strips = BarSegmentSampler::SampleStrips(wide, direction, {8, OtsuFilter});
    for (BarStrip& strip : strips) {
      (is_row ? strip.Area.X : strip.Area.Y) /= 2;
      (is_row ? strip.Area.Width : strip.Area.Height) /= 2;
    }
    return strips;
  }

  // More than four times as wide as bars and spaces are on average: no single barcode.
  static bool HasWideSpace(const BarPattern& pattern) {
    int64_t length = 0;
    int widest = 0;
    for (size_t i = 1; i + 1 < pattern.size(); ++i) {
      length += pattern[i];
      if (i % 2 == 0) widest = std::max(widest, pattern[i]);
    }
    return widest > 4 * (length / static_cast<int64_t>(pattern.size() - 2));
  }

  // --- Groups of bars at any angle

  void ReadCandidates(const GrayImage& crop, const Placement& placement, double angle, Lines& lines) {
    // Where pixels are not square, tilted bars are no longer at right angles to the way across them.
    float horizontal = context_.GetHorizontalResolution();
    float vertical = context_.GetVerticalResolution();
    double to_axis = std::min(Geometry::AngleBetween(angle, 0), Geometry::AngleBetween(angle, kPi / 2));
    if (to_axis > kPi / 20 && horizontal != vertical && std::isfinite(horizontal / vertical)) {
      float least = std::min(horizontal, vertical);
      Placement square{placement.Origin, placement.ScaleX * least / vertical, placement.ScaleY * least / horizontal};
      double width = std::nearbyint(crop.Width * vertical / least);
      double height = std::nearbyint(crop.Height * horizontal / least);
      constexpr float kMaxRatio = 8;  // beyond it, the file states nonsense
      constexpr double kMaxPixels = 1e8;
      if (std::max(horizontal, vertical) <= kMaxRatio * least && width * height <= kMaxPixels) {
        return ReadGroups(ImageResizer::ResizeNearest(crop, static_cast<int>(width), static_cast<int>(height)), square,
                          lines);
      }
    }
    ReadGroups(crop, placement, lines);
  }

  void ReadGroups(const GrayImage& crop, const Placement& placement, Lines& lines) {
    std::optional<GrayImage> sharpened;
    if (ImageEnhancer::IsSpreadHistogram(crop)) sharpened = ImageEnhancer::Sharpen(crop);
    const GrayImage& source = sharpened ? *sharpened : crop;
    GrayImage binary = sharpened ? ImageBinarizer::BinarizeLocalRange(source, 5) : ScaleSpaceDetector::Detect(source);
    for (const BarcodeCandidate& candidate : BarRegionDetector(binary, source).Candidates) {
      if (context_.IsTimeUp()) return;
      ++region_tag_;
      ReadCandidate(candidate, crop, binary, placement.ToPicture(candidate.Box.Corners), lines);
    }
  }

  void ReadCandidate(const BarcodeCandidate& candidate, const GrayImage& image, const GrayImage& binary,
                     const Quadrilateral& corners, Lines& lines) {
    const GrayImage& bars = candidate.Crop;
    if (bars.IsEmpty()) return;
    QuietZones quiet_zones{bars.Height, bars.Height};
    if (bars.Height < 300 || bars.Height < 2 * bars.Width) quiet_zones = MeasureQuietZones(candidate.Box, binary);

    PatternSeenSet seen;
    auto read = [&](const BarPattern& pattern, int pixel, bool reversed) {
      if (!seen.Add(pattern)) return;
      // With plenty of space around, to see whether there is a symbol at all. The line that stays has the real space.
      int plenty = std::min(bars.Height, 200) * pixel;
      PatternScanLine line = MakeLine(AddQuietZones(pattern, plenty, plenty), corners, reversed);
      Offer(line);
      Remember(line);
      lines.push_back(MakeLine(AddQuietZones(pattern, quiet_zones.Leading * pixel, quiet_zones.Trailing * pixel),
                               corners, reversed));
    };
    for (const BarPattern& pattern : ExtractEdgePatterns(candidate.Box, image)) {
      read(pattern, kSubpixels, false);
      read(Reverse(pattern), kSubpixels, true);
    }

    std::optional<GrayImage> enlarged;
    if (BarSegmentSampler::NeedsUpsampling(bars, ScanDirection::Rows) && ImageEnhancer::IsSpreadHistogram(bars)) {
      enlarged = ImageResizer::ResizeBilinear(bars, 2 * bars.Width, bars.Height);
    }
    const GrayImage& source = enlarged ? *enlarged : bars;
    auto read_binary = [&](const GrayImage& black_and_white) {
      std::vector<BarPattern> patterns = ExtractPatterns(black_and_white);
      if (patterns.empty()) return;
      for (const BarPattern& pattern : patterns) read(pattern, 1, false);
      read(Reverse(patterns.front()), 1, true);
    };
    read_binary(ScaleSpaceDetector::Detect(source));
    if (bars.Height <= 500) read_binary(ImageBinarizer::BinarizeOtsu(source));
    read_binary(ImageBinarizer::BinarizeLocalRange(source, 5));
  }

  void Remember(const PatternScanLine& line) {
    constexpr float kSure = 80;
    bool is_sure = false;
    for (const ScanResult& result : line.GetResults()) {
      found_.emplace_back(result.ReadType, result.GetText());
      is_sure |= result.Confidence >= kSure;
    }
    if (!is_sure) return;
    auto corners = line.Corners.ToArray();
    read_symbols_.emplace_back(corners.begin(), corners.end());
  }

  // Whether a point lies in a symbol that was read without doubt.
  bool IsRead(Point point) const {
    return std::any_of(read_symbols_.begin(), read_symbols_.end(), [&](const std::vector<Point>& corners) {
      return ResultGeometry::PointInPolygon(point, corners);
    });
  }

  bool RepeatsFound(const PatternScanLine& line) const {
    return std::any_of(line.GetResults().begin(), line.GetResults().end(), [&](const ScanResult& result) {
      return std::find(found_.begin(), found_.end(), std::pair(result.ReadType, result.GetText())) != found_.end();
    });
  }

  ScanContext& context_;
  ScanLineSource& source_;
  int32_t region_tag_ = 1;
  std::vector<std::pair<BarCodeReadType, std::u16string>> found_;  // what the candidates of the current region gave
  std::vector<std::vector<Point>> read_symbols_;                   // their corners
};

}  // namespace

void LocateScanLines(ScanContext& context, ScanLineSource& source) {
  if (!context.GetReaderSet().IsEmpty()) Locator(context, source).Run();
}

}  // namespace tavix
