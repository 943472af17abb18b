#include "metafile/scene/picture_use_limit.h"

#include "metafile/scene/element_visitor.h"

namespace tavix {

namespace {

class ElementCounter : public ElementVisitor {
 public:
  int64_t Count() const { return count_; }

 private:
  void BeginGroup(const GroupElement&) override { ++count_; }
  void VisitPath(const PathElement&) override { ++count_; }
  void VisitText(const TextElement&) override { ++count_; }
  void VisitImage(const ImageElement&) override { ++count_; }

  int64_t count_ = 0;
};

}  // namespace

bool PictureUseLimit::MayUse(const std::shared_ptr<const GroupElement>& picture) {
  const auto [entry, is_first] = element_counts_.try_emplace(picture);
  if (is_first) {
    ElementCounter counter;
    picture->Accept(counter);
    entry->second = counter.Count();
    return true;
  }
  if (repeated_elements_ + entry->second > kMaxRepeatedElements) return false;
  repeated_elements_ += entry->second;
  return true;
}

}  // namespace tavix
