#include "readers/location/linear_locator.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <numbers>
#include <numeric>
#include <optional>
#include <tuple>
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
#include "readers/location/bar_angle.h"
#include "readers/location/bar_follower.h"
#include "readers/location/bar_pattern_extractor.h"
#include "readers/location/bar_region_detector.h"
#include "readers/location/bar_segment_sampler.h"
#include "readers/location/edge_reader.h"
#include "readers/location/region_bands.h"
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
  Quadrilateral ToPicture(const Quadrilateral& corners) const {
    return {ToPicture(corners.TopLeft), ToPicture(corners.TopRight), ToPicture(corners.BottomLeft),
            ToPicture(corners.BottomRight)};
  }
};

const Placement kWholePicture;

Quadrilateral GetCorners(const Rectangle& area) {
  int right = area.Right() - 1;
  int bottom = area.Bottom() - 1;
  return {{area.X, area.Y}, {right, area.Y}, {area.X, bottom}, {right, bottom}};
}

Point GetCenter(const Rectangle& area) { return {area.X + area.Width / 2, area.Y + area.Height / 2}; }
Point GetCenter(const Quadrilateral& corners) {
  return {(corners.TopLeft.X + corners.BottomRight.X) / 2, (corners.TopLeft.Y + corners.BottomRight.Y) / 2};
}

// Whether the patterns of a box with bars at this angle run up the picture; others run down or to the right.
bool RunsUp(double angle) { return angle >= 0 && angle <= kPi / 4; }

class Locator {
 public:
  Locator(ScanContext& context, ScanLineSource& source) : context_(context), source_(source) {}

  void Run() {
    std::vector<Lines> blocks;
    for (const RegionRect& region : FindBarRegions(context_.Gray())) {
      if (context_.IsTimeUp()) break;
      Rectangle rect = GrayImageOps::ClipRectangle(context_.Gray(), region.Rect);
      if (rect.Width <= 0 || rect.Height <= 0) continue;
      if (region.Scale > 1 && IsRead(GetCenter(rect))) continue;
      GrayImage crop = GrayImageOps::Crop(context_.Gray(), rect);
      if (region.Scale > 1) crop = GrayImageOps::Subsample(crop, region.Scale);
      Placement placement{rect.Location(), static_cast<float>(region.Scale), static_cast<float>(region.Scale)};
      AddBlock(blocks, [&](Lines& lines) { ReadCandidates(crop, placement, region.Angle, lines); });
      AddBlock(blocks, [&](Lines& lines) { ReadStrips(crop, placement, region.Angle, lines); });
      AddBlock(blocks, [&](Lines& lines) { ReadBands(rect, region.Angle, lines); });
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

  // A height says that the corners are those of the region, roughly.
  PatternScanLine& Add(BarPattern pattern, const Quadrilateral& corners, bool reversed, Lines& lines,
                       int region_height = 0) {
    PatternScanLine& line = lines.emplace_back(context_, source_.Results, std::move(pattern));
    line.Corners = corners;
    line.Reversed = reversed;
    line.RegionTag = region_tag_;
    line.RegionHeight = static_cast<float>(region_height);
    return line;
  }

  // Offers a line to the readers, which see it again later, and remembers what they are sure of.
  void Read(PatternScanLine& line) {
    context_.GetReaderSet().Run(line);

    // Symbols of few bars are easily read into something else, and the others are parts of a larger one.
    using enum BarCodeReadType;
    constexpr BarCodeReadType kUnsureTypes = Pharmacode | PatchCode | Supplement | Code16K;
    constexpr float kSure = 80;
    if (std::any_of(line.GetResults().begin(), line.GetResults().end(), [](const ScanResult& result) {
          return result.Confidence >= kSure && !HasAny(kUnsureTypes, result.ReadType);
        })) {
      auto ring = line.Corners.ToArray();
      read_symbols_.push_back({{ring.begin(), ring.end()}, line.RegionTag});
    }
  }

  struct ReadSymbol {
    std::vector<Point> Corners;
    int32_t RegionTag;
  };

  // The symbol that was read without doubt around a point; null when there is none.
  const ReadSymbol* FindRead(Point point) const {
    auto symbol = std::find_if(read_symbols_.begin(), read_symbols_.end(), [&](const ReadSymbol& candidate) {
      return ResultGeometry::PointInPolygon(point, candidate.Corners);
    });
    return symbol == read_symbols_.end() ? nullptr : &*symbol;
  }
  bool IsRead(Point point) const { return FindRead(point) != nullptr; }

  void BeginRegion() { region_tag_ = ++last_tag_; }

  // A region may hold a row of symbols. The first one that is read has the tag of the region, each other one its own.
  int32_t ChooseTag(const Quadrilateral& corners) {
    if (const ReadSymbol* known = FindRead(GetCenter(corners))) return known->RegionTag;
    const bool is_first = std::none_of(read_symbols_.begin(), read_symbols_.end(),
                                       [&](const ReadSymbol& symbol) { return symbol.RegionTag == region_tag_; });
    return is_first ? region_tag_ : ++last_tag_;
  }

  // --- Strips straight across the bars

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
  void ReadStrip(const BarStrip& strip, StripArea& area, Lines& lines) {
    if (IsRead(area.PartPlacement.ToPicture(GetCenter(strip.Area)))) return;
    Rectangle symbol = strip.Area;
    if (area.Direction == ScanDirection::Rows) {
      symbol.Y = area.Bounds.Y;
      symbol.Height = area.Bounds.Height;
    } else {
      symbol.X = area.Bounds.X;
      symbol.Width = area.Bounds.Width;
    }
    Quadrilateral corners = area.PartPlacement.ToPicture(GetCorners(symbol));
    for (bool reversed : {false, true}) {
      BarPattern pattern = reversed ? Reverse(strip.Pattern) : strip.Pattern;
      if (!area.Seen.Add(pattern)) continue;
      Read(Add(AddQuietZone(pattern, area.QuietZone), corners, reversed, lines, area.Bounds.Height));
    }
  }

  // Looks for the bars once more, area by area, and reads strips in three ways; at last across everything.
  void ReadStrips(const GrayImage& part, const Placement& placement, double angle, Lines& lines) {
    std::optional<ScanDirection> direction = GetScanDirection(angle, kPi / 12);
    if (!direction) return;
    bool upsample = BarSegmentSampler::NeedsUpsampling(part, *direction);
    int quiet_zone = std::min(part.Width, part.Height);

    constexpr int kMinArea = 900;
    for (const Rectangle& bounds : EdgeMapBuilder::Build(part).FindRegions(part.Width, part.Height)) {
      if (GetArea(bounds) < kMinArea || IsRead(placement.ToPicture(GetCenter(bounds)))) continue;
      BeginRegion();
      StripArea area{bounds, placement, *direction, quiet_zone, {}};
      auto read = [&](BarStrip strip) {
        strip.Area.X += bounds.X;
        strip.Area.Y += bounds.Y;
        ReadStrip(strip, area, lines);
      };
      GrayImage bars = GrayImageOps::Crop(part, bounds);
      for (BarStrip& strip : SampleEnlarged(bars, *direction, upsample)) {
        read(strip);
        strip.Pattern = DropFirstBar(strip.Pattern);
        if (HasBars(strip.Pattern)) read(strip);
      }
      for (const auto& style : {BarSegmentSampler::StripStyle{12, LocalContrastFilter}, {8, OtsuFilter, true}}) {
        for (const BarStrip& strip : BarSegmentSampler::SampleStrips(bars, *direction, style)) read(strip);
      }
    }

    BeginRegion();
    StripArea all{{}, placement, *direction, quiet_zone, {}};
    for (const BarStrip& strip : BarSegmentSampler::SampleStrips(part, *direction, {8, OtsuFilter})) {
      all.Bounds = strip.Area;
      if (!HasWideSpace(strip.Pattern)) ReadStrip(strip, all, lines);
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

  // --- Bands across a region

  // Bars that run into dark surroundings make no group. So bands are laid across what has not been read yet.
  void ReadBands(const Rectangle& region, double angle, Lines& lines) {
    const GrayImage& image = context_.Gray();
    for (const OrientedBox& rough : LayBands(region, angle)) {
      if (IsRead(GetCenter(rough.Corners))) continue;
      BeginRegion();
      const OrientedBox band = FitBox(rough.Corners.ToArray(), SharpenAngle(rough, image));
      constexpr float kMargin = 0.25f;
      PatternSeenSet seen;
      ReadEdges(EdgeReader(band, image, kMargin).Read(), band.Angle, image, kWholePicture, seen, lines);
    }
    // Most of what bands cross is no barcode.
    std::erase_if(lines, [](const PatternScanLine& line) { return line.GetResults().empty(); });
  }

  // --- Bars by their edges

  // Reads patterns from a part of the picture in both directions.
  void ReadEdges(const std::vector<EdgePattern>& patterns, double angle, const GrayImage& part,
                 const Placement& placement, PatternSeenSet& seen, Lines& lines) {
    for (const EdgePattern& edges : patterns) {
      for (bool reversed : {false, true}) {
        BarPattern pattern = reversed ? Reverse(edges.Pattern) : edges.Pattern;
        if (!seen.Add(pattern)) continue;
        const std::optional<ScanResult> symbol = FindSymbol(pattern);
        if (!symbol) {
          Add(std::move(pattern), placement.ToPicture(edges.Corners), reversed != RunsUp(angle), lines);
          continue;
        }
        const Quadrilateral corners = placement.ToPicture(FindCorners(edges, *symbol, reversed, angle, part));
        PatternScanLine& line = Add(std::move(pattern), corners, reversed != RunsUp(angle), lines);
        line.RegionTag = ChooseTag(corners);
        Read(line);
      }
    }
  }

  // A pattern may begin and end far from the symbol in it, and the bars elsewhere than the box that they were read
  // from.
  static Quadrilateral FindCorners(const EdgePattern& edges, const ScanResult& symbol, bool reversed, double angle,
                                   const GrayImage& part) {
    const int elements = static_cast<int>(edges.Pattern.size()) - 2;
    int first = symbol.StartIndex;
    int last = std::min(symbol.EndIndex, elements);
    if (first < 1 || first > last) std::tie(first, last) = std::pair(1, elements);
    if (reversed) std::tie(first, last) = std::pair(elements + 1 - last, elements + 1 - first);
    auto add_widths = [&](int from, int to) {
      return std::accumulate(edges.Pattern.begin() + from, edges.Pattern.begin() + to + 1, 0.0f);
    };
    const float all = add_widths(1, elements);
    return FollowBars(FitBox(edges.Band.ToArray(), angle), add_widths(1, first - 1) / all, add_widths(1, last) / all,
                      part);
  }

  // The surest reading of a pattern, if there is any.
  std::optional<ScanResult> FindSymbol(const BarPattern& pattern) const {
    ResultCollector collector;
    PatternScanLine line(context_, collector, pattern);
    context_.GetReaderSet().Run(line);
    const std::vector<ScanResult>& results = line.GetResults();
    auto best = std::max_element(results.begin(), results.end(),
                                 [](const ScanResult& a, const ScanResult& b) { return a.Confidence < b.Confidence; });
    return best == results.end() ? std::nullopt : std::optional(*best);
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
      BeginRegion();
      ReadCandidate(candidate, crop, placement, lines);
    }
  }

  void ReadCandidate(const BarcodeCandidate& candidate, const GrayImage& crop, const Placement& placement,
                     Lines& lines) {
    const GrayImage& bars = candidate.Crop;
    if (bars.IsEmpty()) return;
    PatternSeenSet seen;
    // In the picture itself, if possible: bars may go on beyond the crop.
    bool is_enlarged = placement.ScaleX != 1 || placement.ScaleY != 1;
    OrientedBox box = candidate.Box;
    if (!is_enlarged) box.Corners = placement.ToPicture(box.Corners);
    const GrayImage& image = is_enlarged ? crop : context_.Gray();
    const Placement& image_placement = is_enlarged ? placement : kWholePicture;
    const size_t known = read_symbols_.size();
    EdgeReader reader(box, image);
    ReadEdges(reader.Read(), box.Angle, image, image_placement, seen, lines);
    if (read_symbols_.size() > known) return;
    ReadEdges(reader.ReadSharpened(), box.Angle, image, image_placement, seen, lines);
    if (read_symbols_.size() > known) return;

    std::optional<GrayImage> enlarged;
    if (BarSegmentSampler::NeedsUpsampling(bars, ScanDirection::Rows) && ImageEnhancer::IsSpreadHistogram(bars)) {
      enlarged = ImageResizer::ResizeBilinear(bars, 2 * bars.Width, bars.Height);
    }
    const GrayImage& source = enlarged ? *enlarged : bars;
    auto read = [&](BarPattern pattern, const Quadrilateral& corners, bool reversed) {
      if (seen.Add(pattern)) Read(Add(std::move(pattern), corners, reversed, lines));
    };
    Quadrilateral corners = placement.ToPicture(candidate.Box.Corners);
    auto read_binary = [&](const GrayImage& black_and_white) {
      std::vector<BarPattern> patterns = ExtractPatterns(black_and_white);
      if (patterns.empty()) return;
      // With plenty of space around: what lies there was cut off.
      int plenty = std::min(bars.Height, 200);
      const bool runs_up = RunsUp(candidate.Box.Angle);
      for (const BarPattern& pattern : patterns) read(AddQuietZone(pattern, plenty), corners, runs_up);
      read(AddQuietZone(Reverse(patterns.front()), plenty), corners, !runs_up);
    };
    read_binary(ScaleSpaceDetector::Detect(source));
    if (bars.Height <= 500) read_binary(ImageBinarizer::BinarizeOtsu(source));
    read_binary(ImageBinarizer::BinarizeLocalRange(source, 5));
  }

  ScanContext& context_;
  ScanLineSource& source_;
  int32_t region_tag_ = 1;
  int32_t last_tag_ = 1;
  std::vector<ReadSymbol> read_symbols_;
};

}  // namespace

void LocateScanLines(ScanContext& context, ScanLineSource& source) {
  if (!context.GetReaderSet().IsEmpty()) Locator(context, source).Run();
}

}  // namespace tavix
