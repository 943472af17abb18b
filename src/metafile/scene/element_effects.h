#pragma once

#include <memory>
#include <vector>

#include "metafile/scene/drawing_element.h"

namespace tavix {

class TextElement;

// An operation on whatever a picture shows.
class ElementEffect {
 public:
  virtual ~ElementEffect() = default;

  virtual void ApplyToPath(PathElement&) {}
  virtual void ApplyToText(TextElement&) {}
  virtual void ApplyToImage(canvas::Bitmap&) {}
};

// A copy of the picture whose shapes, texts and images have gone through all effects in their order. An image becomes
// the mark of a missing one when an effect throws a tavix::Exception for it. Throws ArgumentNullException when an
// effect is null.
std::shared_ptr<const GroupElement> ApplyEffects(const std::shared_ptr<const GroupElement>& picture,
                                                 const std::vector<std::shared_ptr<ElementEffect>>& effects);

}  // namespace tavix
