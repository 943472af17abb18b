#pragma once

#include <cstdint>
#include <optional>

#include "base/point.h"
#include "base/size.h"
#include "metafile/common/extent_scale.h"
#include "metafile/common/transform_source.h"

namespace tavix {

// What one logical unit is. Anisotropic takes it from the extents of window and viewport, Isotropic likewise but keeps
// the sides in proportion.
enum class MapMode : int32_t {
  None = 0,
  Text = 1,
  LowMetric = 2,
  HighMetric = 3,
  LowEnglish = 4,
  HighEnglish = 5,
  Twips = 6,
  Isotropic = 7,
  Anisotropic = 8
};

// How a record changes the world transform.
enum class WorldTransformChange : int32_t { Reset = 1, Prepend = 2, Append = 3, Replace = 4 };

// Brings logical coordinates onto the picture: first through the world transform, then from the window to the viewport.
class MetafileMapping : public TransformSource {
 public:
  // All that changes while records are played.
  struct State {
    tavix::MapMode MapMode = tavix::MapMode::None;
    PointF WindowOrigin{};
    SizeF WindowExtent{1, 1};
    PointF ViewportOrigin{};
    SizeF ViewportExtent{1, 1};
    DrawingMatrix World{};
  };

  // Throws InvalidOperationException when the viewport has no width or no height.
  const DrawingMatrix& GetTransform() const override;

  const State& GetState() const { return state_; }
  void SetState(const State& state);

  // Does nothing for the mode of the moment and for unknown ones.
  void SetMapMode(MapMode mode);

  void SetWindowOrigin(PointF origin);
  virtual void SetViewportOrigin(PointF origin);
  void OffsetWindowOrigin(PointF offset);
  void OffsetViewportOrigin(PointF offset);

  // In modes with a unit of their own the extents stay as they are.
  virtual void SetWindowExtent(SizeF extent) = 0;
  virtual void SetViewportExtent(SizeF extent) = 0;
  void ScaleWindowExtent(const ExtentScale& scale) { SetWindowExtent(scale.Apply(state_.WindowExtent)); }
  virtual void ScaleViewportExtent(const ExtentScale& scale) { SetViewportExtent(scale.Apply(state_.ViewportExtent)); }

  // Throws InvalidOperationException for an unknown change.
  void ModifyWorldTransform(const DrawingMatrix& matrix, WorldTransformChange change);

 protected:
  explicit MetafileMapping(State state) : state_(std::move(state)) {}

  // Sets the extents for one of the modes LowMetric to Twips.
  virtual void ApplyUnit(MapMode mode) = 0;
  virtual void ApplyText() = 0;
  virtual void ApplyIsotropic() = 0;

  // Every change of the state goes through here.
  State& Change() {
    transform_.reset();
    return state_;
  }

 private:
  State state_;
  mutable std::optional<DrawingMatrix> transform_;  // empty after a change
};

// The screen or printer on which an EMF was recorded.
struct ReferenceDevice {
  Size Pixels;
  Size Millimeters;
  Size Micrometers;
};

// Works in the pixels of the reference device.
class EmfMapping : public MetafileMapping {
 public:
  explicit EmfMapping(const ReferenceDevice& device);

  void SetWindowExtent(SizeF extent) override;
  void SetViewportExtent(SizeF extent) override;

 private:
  void ApplyUnit(MapMode mode) override;
  void ApplyText() override;
  void ApplyIsotropic() override;
  // Shrinks one side of the viewport until width / height is `ratio`.
  void FitViewport(float ratio);

  ReferenceDevice device_;
};

// The viewport of a WMF is the picture itself; only the window moves.
class WmfMapping : public MetafileMapping {
 public:
  // `reference_size` is the size of the picture in points for modes with a unit of their own, `viewport_scale` by what
  // they are enlarged.
  WmfMapping(PointF origin, SizeF extent, float viewport_scale, SizeF reference_size);

  void SetViewportOrigin(PointF) override {}
  void SetWindowExtent(SizeF extent) override;
  void SetViewportExtent(SizeF) override {}
  void ScaleViewportExtent(const ExtentScale& scale) override;

 private:
  void ApplyUnit(MapMode mode) override;
  void ApplyText() override;
  void ApplyIsotropic() override { ApplyUnit(MapMode::LowMetric); }
  // Enlarges one side of the window until it has the proportions of the viewport.
  void FitWindow(SizeF extent);

  float viewport_scale_;
  SizeF reference_size_;
};

}  // namespace tavix
