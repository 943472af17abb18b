#pragma once

#include <memory>

#include "base/rectangle.h"
#include "metafile/common/clip_state.h"
#include "metafile/common/transform_source.h"
#include "metafile/scene/drawing_element.h"

namespace tavix {

// Arranges what records draw into a tree: groups with the clip of the moment, in them groups with the transform of the
// moment, in them the elements in the order in which they came. What comes under the same clip and transform shares its
// groups.
class DisplayListBuilder {
 public:
  // Both must outlive the builder.
  DisplayListBuilder(const ClipState& clip, const TransformSource& transform);

  // Elements under a clip that hides everything are left out.
  void Add(std::shared_ptr<const DrawingElement> element);
  // For elements in the picture's own coordinates.
  void AddUntransformed(std::shared_ptr<const DrawingElement> element);
  // For pictures that bring their clip along.
  void AddUnclipped(std::shared_ptr<const DrawingElement> element);

  // Starts with an empty picture.
  void Reset();
  // The same with a colored area below all that follows.
  void Reset(const RectangleF& area, DrawingColor background);

  // The picture so far; it goes on growing.
  std::shared_ptr<const GroupElement> GetPicture() const { return root_; }

 private:
  void OpenClipGroup();

  const ClipState& clip_;
  const TransformSource& transform_;
  std::shared_ptr<GroupElement> root_;
  std::shared_ptr<GroupElement> clip_group_;       // the open one, if any
  std::shared_ptr<GroupElement> transform_group_;  // the open one inside it, if any
};

}  // namespace tavix
