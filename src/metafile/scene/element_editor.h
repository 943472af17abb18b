#pragma once

#include <memory>
#include <unordered_map>

#include "metafile/scene/drawing_element.h"

namespace tavix {

class TextElement;

// Makes changed copies of pictures, which are constant themselves. What stands in several places is changed once, and
// stands in as many places of the copy.
class ElementEditor {
 public:
  virtual ~ElementEditor() = default;

  std::shared_ptr<const GroupElement> Edit(const std::shared_ptr<const GroupElement>& picture);

 protected:
  using Element = std::shared_ptr<const DrawingElement>;

  virtual void EditGroup(GroupElement&) {}  // a copy that has its new children already
  virtual Element EditPath(const PathElement& path) = 0;
  virtual Element EditText(const TextElement& text) = 0;
  virtual Element EditImage(const ImageElement& image) = 0;

  // What change(*original) made of an object when it first came along. Null stays null.
  template <class T, class Change>
  std::shared_ptr<const T> Once(const std::shared_ptr<const T>& original, Change change) {
    if (!original) return nullptr;
    if (const auto known = changed_.find(original); known != changed_.end()) {
      return std::static_pointer_cast<const T>(known->second);
    }
    std::shared_ptr<const T> changed = change(*original);
    changed_.emplace(original, changed);
    return changed;
  }

 private:
  Element EditElement(const Element& element);

  std::unordered_map<std::shared_ptr<const void>, std::shared_ptr<const void>> changed_;
};

}  // namespace tavix
