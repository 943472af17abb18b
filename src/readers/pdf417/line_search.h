#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"

namespace tavix {

// Pixels that follow each other by `Step`, from the corner of the first one on.
struct PixelWay {
  Vector2 Start;
  Vector2 Step;
};

// Looks along every fourth row, column and diagonal of a picture for where it changes between light and dark. Takes 64
// pixels at a time: in most places nothing changes.
class LineSearch {
 public:
  static constexpr int kLineStep = 4;  // pixels from one line to the next

  // Takes the places where a line changes; dark runs begin at those with even indexes.
  using Search = std::function<void(std::span<const int32_t> edges, const PixelWay& way)>;

  explicit LineSearch(const DarkPixels& picture);

  void SearchRows(const Search& search);
  // The columns, or the lines that lean to the right with each row downwards by `lean` pixels: -1, 0 or 1.
  void SearchColumns(int lean, const Search& search);

 private:
  // With a word of light pixels in front and at least one behind.
  uint64_t* Row(int y) { return words_.data() + y * stride_ + 1; }

  int width_;
  int height_;
  ptrdiff_t stride_;
  std::vector<uint64_t> words_;  // 64 pixels each, 1 for dark, the first one lowest
  std::vector<int32_t> edges_;
};

}  // namespace tavix
