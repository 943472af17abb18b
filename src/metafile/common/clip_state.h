#pragma once

#include <cstdint>
#include <memory>

#include "base/rectangle.h"
#include "graphics/drawing_path.h"
#include "metafile/common/playback_context.h"
#include "metafile/common/polygon_region.h"

namespace tavix {

// The area of the picture that the next records may draw in.
class ClipState {
 public:
  // Null: everything. Regions are never changed once they are here.
  using Region = std::shared_ptr<const PolygonRegion>;

  virtual ~ClipState() = default;

  // In the picture's coordinates; null without a clip. The same object as long as the clip stays the same.
  const std::shared_ptr<const DrawingPath>& GetClipPath() const;
  // Nothing that is drawn can be seen.
  bool ExcludesEverything() const { return GetClipPath() && GetClipPath()->IsEmpty(); }

 protected:
  // `bounds` are those of the picture. The context must outlive the state.
  ClipState(const RectangleF& bounds, PlaybackContext& context) : bounds_(bounds), context_(&context) {}
  ClipState(const ClipState&) = default;
  ClipState& operator=(const ClipState&) = default;

  virtual Region GetEffectiveRegion() const = 0;
  // To be called after every change of what GetEffectiveRegion returns.
  void Change() { is_path_known_ = false; }

  const RectangleF& Bounds() const { return bounds_; }
  // New regions: `region` combined with `other`, and moved by a distance.
  Region Combine(const PolygonRegion& region, const PolygonRegion& other, CombineMode mode) const;
  Region Move(const PolygonRegion& region, PointF distance) const;

 private:
  RectangleF bounds_;
  PlaybackContext* context_;
  mutable std::shared_ptr<const DrawingPath> path_;
  mutable bool is_path_known_ = true;
};

// How a record joins a region with the clip.
enum class RegionMode : int32_t { And = 1, Or = 2, Xor = 3, Difference = 4, Copy = 5 };

// The clip of EMF and WMF records: where the clip region and the meta region overlap. Copies are independent and cheap.
class GdiClipState : public ClipState {
 public:
  GdiClipState(const RectangleF& bounds, PlaybackContext& context) : ClipState(bounds, context) {}

  // All regions are in the picture's coordinates. An unknown mode changes nothing.
  void Combine(const PolygonRegion& region, RegionMode mode);
  void Offset(PointF distance);
  void Reset();
  // The clip region goes over into the meta region, which can only shrink.
  void SetMetaRegion();

 private:
  Region GetEffectiveRegion() const override;

  Region clip_;
  Region meta_;
};

}  // namespace tavix
