#pragma once

#include <cstdint>
#include <vector>

#include "base/rectangle.h"

namespace tavix {

// Which parts of a picture were searched, so that overlapping regions are not searched again and again.
class SearchedArea {
 public:
  SearchedArea(int width, int height);

  // The parts of a rectangle within the picture that are new, with some of the known ground beside them. They overlap
  // and are never so large that working on them takes much memory. Then all of the rectangle counts as searched.
  std::vector<Rectangle> Add(const Rectangle& area);

 private:
  bool IsKnown(const Rectangle& area) const;

  int columns_;
  std::vector<uint8_t> cells_;
  std::vector<Rectangle> areas_;
};

}  // namespace tavix
