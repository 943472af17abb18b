#include "metafile/common/clip_state.h"

#include <cmath>

namespace tavix {
namespace {

// Beyond this the canvas can't tell neighbouring places apart.
bool ExceedsCoordinateLimit(const DrawingPath& path) {
  constexpr float kLimit = 4'000'000;
  RectangleF bounds = path.GetBounds();
  return std::abs(bounds.X) > kLimit || std::abs(bounds.Y) > kLimit || std::abs(bounds.Right()) > kLimit ||
         std::abs(bounds.Bottom()) > kLimit;
}

}  // namespace

const std::shared_ptr<const DrawingPath>& ClipState::GetClipPath() const {
  if (is_path_known_) return path_;
  path_.reset();
  if (Region region = GetEffectiveRegion()) {
    DrawingPath path = region->ToPath();
    if (ExceedsCoordinateLimit(path)) {
      path = Combine(*region, PolygonRegion(bounds_), CombineMode::Intersect)->ToPath();
    }
    path_ = std::make_shared<const DrawingPath>(std::move(path));
  }
  is_path_known_ = true;
  return path_;
}

ClipState::Region ClipState::Combine(const PolygonRegion& region, const PolygonRegion& other, CombineMode mode) const {
  auto combined = std::make_shared<PolygonRegion>(region);
  combined->Combine(other, mode, *context_);
  return combined;
}

ClipState::Region ClipState::Move(const PolygonRegion& region, PointF distance) const {
  auto moved = std::make_shared<PolygonRegion>();
  moved->Combine(region, CombineMode::Replace, *context_);
  moved->Transform(DrawingMatrix(1, 0, 0, 1, distance.X, distance.Y));
  return moved;
}

void GdiClipState::Combine(const PolygonRegion& region, RegionMode mode) {
  const PolygonRegion before = clip_ ? *clip_ : mode == RegionMode::And ? PolygonRegion() : PolygonRegion(Bounds());
  switch (mode) {
    case RegionMode::And:
      clip_ = ClipState::Combine(before, region, CombineMode::Intersect);
      break;
    case RegionMode::Or:
      clip_ = ClipState::Combine(before, region, CombineMode::Union);
      break;
    case RegionMode::Xor:
      clip_ = ClipState::Combine(before, region, CombineMode::Xor);
      break;
    case RegionMode::Difference:
      clip_ = ClipState::Combine(before, region, CombineMode::Exclude);
      break;
    case RegionMode::Copy:
      clip_ = ClipState::Combine(before, region, CombineMode::Replace);
      break;
  }
  Change();
}

void GdiClipState::Offset(PointF distance) {
  if (!clip_) return;
  clip_ = Move(*clip_, distance);
  Change();
}

void GdiClipState::Reset() {
  clip_.reset();
  Change();
}

void GdiClipState::SetMetaRegion() {
  // What both leave visible stays the same.
  meta_ = GetEffectiveRegion();
  clip_.reset();
}

ClipState::Region GdiClipState::GetEffectiveRegion() const {
  if (!clip_ || !meta_) return clip_ ? clip_ : meta_;
  return ClipState::Combine(*meta_, *clip_, CombineMode::Intersect);
}

}  // namespace tavix
