#include "metafile/emfplus/emf_plus_graphics_state.h"

#include <string>
#include <utility>

#include "base/exception.h"

namespace tavix {

void EmfPlusClipState::Combine(const PolygonRegion& region, CombineMode mode) {
  region_ = ClipState::Combine(region_ ? *region_ : PolygonRegion(), region, mode);
  Change();
}

void EmfPlusClipState::Offset(PointF distance) {
  if (!region_) return;
  region_ = Move(*region_, distance);
  Change();
}

void EmfPlusClipState::Reset() {
  region_.reset();
  Change();
}

void EmfPlusTransformState::SetWorld(const DrawingMatrix& world) {
  world_ = world;
  Update();
}

void EmfPlusTransformState::MultiplyWorld(const DrawingMatrix& matrix, MatrixOrder order) {
  world_.Multiply(matrix, order);
  Update();
}

void EmfPlusTransformState::SetPageScale(float scale) {
  page_scale_ = scale;
  Update();
}

void EmfPlusTransformState::Update() {
  transform_ = world_;
  transform_.Scale(page_scale_, page_scale_, MatrixOrder::Append);
}

void EmfPlusGraphicsState::Restore(uint32_t index) {
  while (!saved_.empty()) {
    SavedState saved = std::move(saved_.back());
    saved_.pop_back();
    if (saved.Index == index) {
      Transform = saved.Transform;
      Clip = saved.Clip;
      return;
    }
  }
}

void EmfPlusGraphicsState::CombineClip(PolygonRegion region, CombineMode mode) {
  if (mode < CombineMode::Replace || mode > CombineMode::Complement) {
    throw ArgumentOutOfRangeException("The metafile combines clips in the unknown way " +
                                      std::to_string(static_cast<int32_t>(mode)) + ".");
  }
  region.Transform(Transform.GetTransform());
  Clip.Combine(region, mode);
}

void EmfPlusGraphicsState::OffsetClip(PointF distance) {
  const DrawingMatrix& transform = Transform.GetTransform();
  Clip.Offset(
      DrawingMatrix(transform.M11(), transform.M12(), transform.M21(), transform.M22(), 0, 0).TransformPoint(distance));
}

}  // namespace tavix
