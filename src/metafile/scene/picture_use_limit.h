#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "metafile/scene/drawing_element.h"

namespace tavix {

// Metafiles hold metafiles that each draw their inner one several times: a small file may ask for more than any machine
// can draw. One object counts for a whole picture, with all that lies in it.
class PictureUseLimit {
 public:
  static constexpr int kMaxDepth = 8;  // pictures in pictures in pictures
  static constexpr int64_t kMaxRepeatedElements = 1'000'000;

  // Ask before every use of an embedded picture: false when it must be left out. The first use of each is free, every
  // further one counts with all elements of the picture.
  bool MayUse(const std::shared_ptr<const GroupElement>& picture);

 private:
  std::unordered_map<std::shared_ptr<const GroupElement>, int64_t> element_counts_;  // of the pictures used so far
  int64_t repeated_elements_ = 0;
};

}  // namespace tavix
