#include "metafile/common/metafile_mapping.h"

#include <cmath>
#include <string>

#include "base/exception.h"

namespace tavix {
namespace {

bool HasUnit(MapMode mode) { return mode >= MapMode::Text && mode <= MapMode::Twips; }

// In millimetres.
float UnitOf(MapMode mode) {
  switch (mode) {
    case MapMode::LowMetric:
      return 0.1f;
    case MapMode::HighMetric:
      return 0.01f;
    case MapMode::LowEnglish:
      return 0.254f;
    case MapMode::HighEnglish:
      return 0.0254f;
    default:
      return 0.017638888f;
  }
}

// In points, 72 to the inch.
float PointUnitOf(MapMode mode) {
  switch (mode) {
    case MapMode::LowMetric:
      return 0.28346458f;
    case MapMode::HighMetric:
      return 0.028346457f;
    case MapMode::LowEnglish:
      return 0.71999997f;
    case MapMode::HighEnglish:
      return 0.072000004f;
    default:
      return 0.05f;
  }
}

float SignOf(float value) { return value > 0 ? 1.f : value < 0 ? -1.f : value; }

float ProportionOf(SizeF size) { return std::abs(size.Width / size.Height); }

SizeF ToFloat(const Size& size) { return {static_cast<float>(size.Width), static_cast<float>(size.Height)}; }

}  // namespace

const DrawingMatrix& MetafileMapping::GetTransform() const {
  if (transform_) return *transform_;
  const auto& [mode, window_origin, window, viewport_origin, viewport, world] = state_;
  if (viewport.Width == 0 || viewport.Height == 0) {
    throw InvalidOperationException("A metafile draws into a viewport without area.");
  }
  DrawingMatrix matrix = world;
  matrix.Translate(-window_origin.X, -window_origin.Y, MatrixOrder::Append);
  matrix.Scale(window.Width == 0 ? 0 : viewport.Width / window.Width,
               window.Height == 0 ? 0 : viewport.Height / window.Height, MatrixOrder::Append);
  matrix.Translate(viewport_origin.X, viewport_origin.Y, MatrixOrder::Append);
  return transform_.emplace(matrix);
}

void MetafileMapping::SetState(const State& state) { Change() = state; }

void MetafileMapping::SetMapMode(MapMode mode) {
  if (mode == state_.MapMode || mode < MapMode::Text || mode > MapMode::Anisotropic) return;
  Change().MapMode = mode;
  if (mode == MapMode::Text) {
    ApplyText();
  } else if (mode == MapMode::Isotropic) {
    ApplyIsotropic();
  } else if (mode != MapMode::Anisotropic) {
    ApplyUnit(mode);
  }
}

void MetafileMapping::SetWindowOrigin(PointF origin) { Change().WindowOrigin = origin; }

void MetafileMapping::SetViewportOrigin(PointF origin) { Change().ViewportOrigin = origin; }

void MetafileMapping::OffsetWindowOrigin(PointF offset) {
  SetWindowOrigin({state_.WindowOrigin.X + offset.X, state_.WindowOrigin.Y + offset.Y});
}

void MetafileMapping::OffsetViewportOrigin(PointF offset) {
  SetViewportOrigin({state_.ViewportOrigin.X + offset.X, state_.ViewportOrigin.Y + offset.Y});
}

void MetafileMapping::ModifyWorldTransform(const DrawingMatrix& matrix, WorldTransformChange change) {
  DrawingMatrix& world = Change().World;
  switch (change) {
    case WorldTransformChange::Reset:
      world = {};
      return;
    case WorldTransformChange::Prepend:
      world.Multiply(matrix, MatrixOrder::Prepend);
      return;
    case WorldTransformChange::Append:
      world.Multiply(matrix, MatrixOrder::Append);
      return;
    case WorldTransformChange::Replace:
      world = matrix;
      return;
  }
  throw InvalidOperationException("A metafile changes its world transform in the unknown way " +
                                  std::to_string(static_cast<int32_t>(change)) + ".");
}

EmfMapping::EmfMapping(const ReferenceDevice& device) : MetafileMapping({.MapMode = MapMode::Text}), device_(device) {}

void EmfMapping::ApplyText() { Change().WindowExtent = Change().ViewportExtent = {1, 1}; }

void EmfMapping::ApplyUnit(MapMode mode) {
  SizeF pixels = ToFloat(device_.Pixels);
  SizeF millimeters = ToFloat(device_.Millimeters);
  float unit = UnitOf(mode);
  Change().ViewportExtent = {pixels.Width, -pixels.Height};
  Change().WindowExtent = {std::nearbyint(millimeters.Width / unit), std::nearbyint(millimeters.Height / unit)};
}

void EmfMapping::ApplyIsotropic() {
  SizeF pixels = ToFloat(device_.Pixels);
  SizeF millimeters = ToFloat(device_.Millimeters);
  Change().WindowExtent = {millimeters.Width * 10, millimeters.Height * 10};
  Change().ViewportExtent = {pixels.Width, -pixels.Height};
  FitViewport(ProportionOf(millimeters) * ProportionOf(pixels) / ProportionOf(ToFloat(device_.Micrometers)));
}

void EmfMapping::FitViewport(float ratio) {
  SizeF& viewport = Change().ViewportExtent;
  if (std::abs(viewport.Width) > std::abs(viewport.Height) * ratio) {
    viewport.Width = std::nearbyint(SignOf(viewport.Width) * std::abs(viewport.Height) * ratio);
  } else {
    viewport.Height = std::nearbyint(SignOf(viewport.Height) * std::abs(viewport.Width) / ratio);
  }
}

void EmfMapping::SetWindowExtent(SizeF extent) {
  const State& state = GetState();
  if (HasUnit(state.MapMode)) return;
  float ratio = ProportionOf(extent) * ProportionOf(state.ViewportExtent) / ProportionOf(state.WindowExtent);
  Change().WindowExtent = extent;
  if (state.MapMode == MapMode::Isotropic) FitViewport(ratio);
}

void EmfMapping::SetViewportExtent(SizeF extent) {
  const State& state = GetState();
  if (HasUnit(state.MapMode)) return;
  float ratio = ProportionOf(state.ViewportExtent);
  Change().ViewportExtent = extent;
  if (state.MapMode == MapMode::Isotropic) FitViewport(ratio);
}

WmfMapping::WmfMapping(PointF origin, SizeF extent, float viewport_scale, SizeF reference_size)
    : MetafileMapping({.MapMode = MapMode::Anisotropic,
                       .WindowOrigin = origin,
                       .WindowExtent = extent,
                       .ViewportOrigin = origin,
                       .ViewportExtent = extent}),
      viewport_scale_(viewport_scale),
      reference_size_(reference_size) {}

void WmfMapping::ApplyText() {
  Change().WindowExtent = {1, 1};
  Change().ViewportExtent = {viewport_scale_, viewport_scale_};
}

void WmfMapping::ApplyUnit(MapMode mode) {
  auto [width, height] = reference_size_;
  float unit = PointUnitOf(mode);
  Change().WindowExtent = {width / unit, height / unit};
  Change().ViewportExtent = {width * viewport_scale_, -height * viewport_scale_};
}

void WmfMapping::FitWindow(SizeF extent) {
  float ratio = ProportionOf(GetState().ViewportExtent);
  if (ProportionOf(extent) > ratio) {
    extent.Height = SignOf(extent.Height) * std::abs(extent.Width) / ratio;
  } else {
    extent.Width = SignOf(extent.Width) * std::abs(extent.Height) * ratio;
  }
  Change().WindowExtent = extent;
}

void WmfMapping::SetWindowExtent(SizeF extent) {
  MapMode mode = GetState().MapMode;
  if (mode == MapMode::Isotropic) FitWindow(extent);
  if (mode == MapMode::Anisotropic) Change().WindowExtent = extent;
}

void WmfMapping::ScaleViewportExtent(const ExtentScale& scale) {
  const State& state = GetState();
  if (HasUnit(state.MapMode)) return;
  Change().ViewportExtent = scale.Apply(state.ViewportExtent);
  if (state.MapMode == MapMode::Isotropic) FitWindow(state.WindowExtent);
}

}  // namespace tavix
