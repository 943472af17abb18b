#pragma once

namespace tavix {

class GroupElement;
class ImageElement;
class PathElement;
class TextElement;

// Walks a picture: hand it to the Accept of the root. Children come between the calls for their group.
class ElementVisitor {
 public:
  virtual ~ElementVisitor() = default;

  virtual void BeginGroup(const GroupElement&) {}
  virtual void EndGroup(const GroupElement&) {}
  virtual void VisitPath(const PathElement&) {}
  virtual void VisitText(const TextElement&) {}
  virtual void VisitImage(const ImageElement&) {}
};

}  // namespace tavix
