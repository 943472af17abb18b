#include "metafile/common/display_list_builder.h"

#include <utility>

namespace tavix {

DisplayListBuilder::DisplayListBuilder(const ClipState& clip, const TransformSource& transform)
    : clip_(clip), transform_(transform) {
  Reset();
}

void DisplayListBuilder::OpenClipGroup() {
  const std::shared_ptr<const DrawingPath>& clip = clip_.GetClipPath();
  if (clip_group_ && clip_group_->Clip == clip) return;
  clip_group_ = std::make_shared<GroupElement>();
  clip_group_->Clip = clip;
  transform_group_.reset();
  root_->Children.push_back(clip_group_);
}

void DisplayListBuilder::Add(std::shared_ptr<const DrawingElement> element) {
  if (clip_.ExcludesEverything()) return;
  OpenClipGroup();
  const DrawingMatrix& transform = transform_.GetTransform();
  if (!transform_group_ || transform_group_->Transform != transform) {
    transform_group_ = std::make_shared<GroupElement>();
    transform_group_->Transform = transform;
    clip_group_->Children.push_back(transform_group_);
  }
  transform_group_->Children.push_back(std::move(element));
}

void DisplayListBuilder::AddUntransformed(std::shared_ptr<const DrawingElement> element) {
  if (clip_.ExcludesEverything()) return;
  OpenClipGroup();
  transform_group_.reset();
  clip_group_->Children.push_back(std::move(element));
}

void DisplayListBuilder::AddUnclipped(std::shared_ptr<const DrawingElement> element) {
  clip_group_.reset();
  root_->Children.push_back(std::move(element));
}

void DisplayListBuilder::Reset() {
  root_ = std::make_shared<GroupElement>();
  clip_group_.reset();
  transform_group_.reset();
}

void DisplayListBuilder::Reset(const RectangleF& area, DrawingColor background) {
  Reset();
  root_->Children.push_back(
      std::make_shared<PathElement>(DrawingPath::FromRectangle(area), std::make_shared<SolidBrush>(background)));
}

}  // namespace tavix
