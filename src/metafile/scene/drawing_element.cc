/*
 * Dispatches each element to the visitor method for its type; a group visits its children, in list
 * order, between BeginGroup and EndGroup.
 */
#include "metafile/scene/drawing_element.h"

#include "metafile/scene/element_visitor.h"

namespace tavix {

void GroupElement::Accept(ElementVisitor& visitor) const {
  visitor.BeginGroup(*this);
  for (const auto& child : Children) child->Accept(visitor);
  visitor.EndGroup(*this);
}

void PathElement::Accept(ElementVisitor& visitor) const { visitor.VisitPath(*this); }

void ImageElement::Accept(ElementVisitor& visitor) const { visitor.VisitImage(*this); }

}  // namespace tavix
