#include "readers/pdf417/line_search.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace tavix {

LineSearch::LineSearch(const DarkPixels& picture)
    : width_(picture.Width()),
      height_(picture.Height()),
      stride_(width_ / 64 + 4),
      words_(static_cast<size_t>(stride_) * height_) {
  constexpr uint64_t kGather = 0x0102040810204080;  // brings the lowest bits of eight bytes into the highest byte
  for (int y = 0; y < height_; ++y) {
    const uint8_t* pixels = picture.Row(y);
    uint64_t* words = Row(y);
    for (int x = 0; x < width_; x += 8) {
      uint64_t eight;
      std::memcpy(&eight, pixels + x, 8);
      words[x / 64] |= eight * kGather >> 56 << x % 64;
    }
  }
}

void LineSearch::SearchRows(const Search& search) {
  edges_.resize(width_ + size_t{2});
  for (int y = kLineStep / 2; y < height_; y += kLineStep) {
    const uint64_t* words = Row(y);
    int32_t* end = edges_.data();
    uint64_t last = 0;
    for (int x = 0; x <= width_; x += 64) {
      const uint64_t word = words[x / 64];
      for (uint64_t changes = word ^ (word << 1 | last); changes != 0; changes &= changes - 1) {
        *end++ = x + std::countr_zero(changes);
      }
      last = word >> 63;
    }
    search({edges_.data(), end}, {{0, y + 0.5}, {1, 0}});
  }
}

void LineSearch::SearchColumns(int lean, const Search& search) {
  // Sixteen lines at a time, from top to bottom. A word holds the pixels of a row that lie on them and in between.
  constexpr int kLines = 64 / kLineStep;
  constexpr uint64_t kSearched = 0x1111111111111111;
  const size_t most_edges = height_ + size_t{2};
  edges_.resize(kLines * most_edges);
  const int first_line = lean > 0 ? -(height_ + 63) / 64 * 64 : 0;
  const int end_line = width_ + (lean < 0 ? height_ : 0);
  for (int line = first_line; line < end_line; line += 64) {
    std::array<int32_t*, kLines> ends;
    for (int i = 0; i < kLines; ++i) ends[i] = edges_.data() + i * most_edges;
    uint64_t before = 0;
    auto add_changes = [&](uint64_t word, int y) {
      for (uint64_t changes = (word ^ before) & kSearched; changes != 0; changes &= changes - 1) {
        *ends[std::countr_zero(changes) / kLineStep]++ = y;
      }
      before = word;
    };
    // From where the first of the lines enters the picture to where the last one leaves it.
    const int begin = lean == 0 ? 0 : std::max(0, lean > 0 ? -line - 63 : line - width_ + 1);
    const int end = lean == 0 ? height_ : std::min(height_, lean > 0 ? width_ - line : line + 64);
    for (int y = begin; y < end; ++y) {
      const int x = line + lean * y;
      const uint64_t* words = Row(y) + (x >> 6);
      add_changes(words[0] >> (x & 63) | words[1] << 1 << (~x & 63), y);
    }
    add_changes(0, end);
    for (int i = 0; i < kLines; ++i) {
      search({edges_.data() + i * most_edges, ends[i]},
             {{line + i * kLineStep + 0.5 - 0.5 * lean, 0}, {static_cast<double>(lean), 1}});
    }
  }
}

}  // namespace tavix
