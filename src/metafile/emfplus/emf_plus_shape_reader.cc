#include "metafile/emfplus/emf_plus_shape_reader.h"

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/exception.h"
#include "metafile/emfplus/emf_plus_record.h"

namespace tavix {
namespace {

enum PointType : uint8_t { kStart = 0, kLine = 1, kBezier = 3, kTypeMask = 0x0F, kClosesFigure = 0x80 };

DrawingPath JoinPoints(const std::vector<PointF>& points, const std::vector<uint8_t>& types) {
  DrawingPath path;
  path.MoveTo(points[0]);
  int curve_points = 0;
  for (size_t i = 1; i < types.size(); ++i) {
    switch (types[i] & kTypeMask) {
      case kStart:
        if (types[i - 1] & kClosesFigure) path.Close();
        path.MoveTo(points[i]);
        break;
      case kLine:
        path.LineTo(points[i]);
        break;
      case kBezier:
        if (++curve_points % 3 == 0) path.CubicTo(points[i - 2], points[i - 1], points[i]);
        break;
      default:
        throw ArgumentOutOfRangeException("A path of the metafile has points of the unknown type " +
                                          std::to_string(types[i] & kTypeMask) + ".");
    }
  }
  if (types.back() & kClosesFigure) path.Close();
  return path;
}

// The value of a part of a region's tree. Rectangles that are only united stay apart until something else happens to
// them: regions often consist of thousands, and uniting them one by one takes ages.
class Area {
 public:
  explicit Area(const RectangleF& rectangle) : rectangles_{rectangle} {}
  explicit Area(PolygonRegion region) : region_(std::move(region)) {}

  PolygonRegion ToRegion(PlaybackContext& context) && {
    return region_ ? std::move(*region_) : PolygonRegion(rectangles_, context);
  }

  static Area Combine(Area left, Area right, CombineMode mode, PlaybackContext& context) {
    if (mode == CombineMode::Union && !left.region_ && !right.region_) {
      if (left.rectangles_.size() < right.rectangles_.size()) std::swap(left, right);
      left.rectangles_.insert(left.rectangles_.end(), right.rectangles_.begin(), right.rectangles_.end());
      return left;
    }
    PolygonRegion region = std::move(left).ToRegion(context);
    region.Combine(std::move(right).ToRegion(context), mode, context);
    return Area(std::move(region));
  }

 private:
  std::optional<PolygonRegion> region_;
  std::vector<RectangleF> rectangles_;  // without a region
};

}  // namespace

DrawingPath ReadEmfPlusPath(EmfRecordReader& reader, PlaybackContext& context) {
  constexpr uint16_t kRunLengthTypes = 0x1000;
  reader.Skip(4);
  auto count = reader.Read<int32_t>();
  if (count < 2) return {};
  auto flags = reader.Read<uint16_t>();
  if (flags & kRunLengthTypes) {
    context.HasUnsupportedRecords = true;
    return {};
  }
  reader.Skip(2);
  std::vector<PointF> points = ReadEmfPlusPoints(reader, count, flags);
  std::vector<uint8_t> types = reader.ReadNumbers<uint8_t>(static_cast<int64_t>(points.size()));
  reader.SetPosition((reader.Position() + 3) / 4 * 4);
  return types.empty() ? DrawingPath() : JoinPoints(points, types);
}

DrawingPath ReadEmfPlusPathWithLength(EmfRecordReader& reader, PlaybackContext& context) {
  auto length = reader.Read<uint32_t>();
  uint64_t end = reader.Position() + length;
  DrawingPath path = ReadEmfPlusPath(reader, context);
  if (path.IsEmpty()) reader.SetPosition(end);
  return path;
}

PolygonRegion ReadEmfPlusRegion(EmfRecordReader& reader, PlaybackContext& context) {
  enum NodeType : uint32_t { kLastOperation = 5, kRectangle = 0x10000000, kPath = 0x10000001, kEmpty = 0x10000002 };
  auto read_leaf = [&](uint32_t type) {
    switch (type) {
      case kRectangle:
        return Area(reader.ReadRectF());
      case kPath:
        return Area(PolygonRegion(ReadEmfPlusPathWithLength(reader, context), context));
      case kEmpty:
        return Area(RectangleF());
      default:
        return Area(PolygonRegion());
    }
  };

  // An operation stands before its two areas, each of which may begin with another one.
  struct Operation {
    CombineMode Mode;
    std::optional<Area> Left;
  };
  reader.Skip(8);
  std::vector<Operation> open;
  for (;;) {
    auto type = reader.Read<uint32_t>();
    if (type >= 1 && type <= kLastOperation) {
      open.push_back({static_cast<CombineMode>(type), {}});
      continue;
    }
    Area area = read_leaf(type);
    while (!open.empty() && open.back().Left) {
      area = Area::Combine(std::move(*open.back().Left), std::move(area), open.back().Mode, context);
      open.pop_back();
    }
    if (open.empty()) return std::move(area).ToRegion(context);
    open.back().Left = std::move(area);
  }
}

}  // namespace tavix
