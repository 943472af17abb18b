#include "metafile/scene/element_editor.h"

#include "metafile/scene/text_element.h"

namespace tavix {

std::shared_ptr<const GroupElement> ElementEditor::Edit(const std::shared_ptr<const GroupElement>& picture) {
  return std::static_pointer_cast<const GroupElement>(EditElement(picture));
}

// By type, not through a visitor: that would get the lines of texts too, which their copies draw again.
ElementEditor::Element ElementEditor::EditElement(const Element& element) {
  return Once(element, [this](const DrawingElement& original) -> Element {
    if (const auto* path = dynamic_cast<const PathElement*>(&original)) return EditPath(*path);
    if (const auto* text = dynamic_cast<const TextElement*>(&original)) return EditText(*text);
    if (const auto* image = dynamic_cast<const ImageElement*>(&original)) return EditImage(*image);
    auto group = std::make_shared<GroupElement>(dynamic_cast<const GroupElement&>(original));
    for (Element& child : group->Children) child = EditElement(child);
    EditGroup(*group);
    return group;
  });
}

}  // namespace tavix
