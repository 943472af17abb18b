#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <span>
#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"

namespace tavix {

// Looks at rows and columns of pixels for something that runs across them.

inline constexpr int kSearchedLineStep = 2;  // pixels from one line to the next

// Pixels that follow each other by `Step`, from the corner of the first one on.
struct PixelWay {
  Vector2 Start;
  Vector2 Step;
};

// Calls `search(edges, way)` for every other row of pixels. The edges are where the line changes between light and
// dark; dark runs begin at even indexes.
template <typename Search>
void SearchRows(const DarkPixels& picture, Search search) {
  std::vector<int32_t> edges;
  for (int y = 0; y < picture.Height(); y += kSearchedLineStep) {
    search(picture.FindEdges(y, edges), PixelWay{{0, y + 0.5}, {1, 0}});
  }
}

// Memory that serves for one search after the other.
struct ColumnSearchBuffers {
  struct Change {
    int32_t Line;
    int32_t Y;
  };
  std::vector<Change> Changes;
  std::vector<int32_t> Edges;
};

// Likewise for columns, or for the lines that lean to the right with each row downwards by `lean` pixels: -1, 0 or 1.
template <typename Search>
void SearchColumns(const DarkPixels& picture, int lean, ColumnSearchBuffers& buffers, Search search) {
  // Compares each row with the one before, eight pixels at a time: in most pictures changes are few. Then sorts them by
  // line.
  auto& [changes, edges] = buffers;
  changes.clear();
  constexpr size_t kMostExpected = size_t{1} << 22;  // of changes in a noisy picture; more find room, too
  changes.reserve(std::min(static_cast<size_t>(picture.Width()) * picture.Height() / 4, kMostExpected));
  const int width = picture.Width();
  const int height = picture.Height();
  const int first_line = lean > 0 ? -height : -1;
  const int end_line = width + 1 + (lean < 0 ? height : 0);
  std::vector<int32_t> ends(end_line - first_line + size_t{1});
  const std::vector<uint8_t> no_pixels(width + size_t{16});
  for (int y = 0; y <= height; ++y) {
    const uint8_t* row = y < height ? picture.Row(y) : no_pixels.data() + 1;
    const uint8_t* row_before = y > 0 ? picture.Row(y - 1) - lean : no_pixels.data() + 1;
    const int first = lean < 0 ? -1 : 0;  // lines leave the picture at the left, too
    static_assert(kSearchedLineStep == 2);
    const bool is_odd = ((first - lean * y) & 1) != 0;
    const uint64_t mask = is_odd ? 0xFF00FF00FF00FF00 : 0x00FF00FF00FF00FF;
    for (int x = first; x <= width; x += 8) {
      uint64_t here, before;
      std::memcpy(&here, row + x, 8);
      std::memcpy(&before, row_before + x, 8);
      for (uint64_t bits = (here ^ before) & mask; bits != 0; bits &= bits - 1) {
        const int line = x + std::countr_zero(bits) / 8 - lean * y;
        changes.push_back({line, y});
        ++ends[line - first_line + 1];
      }
    }
  }
  for (size_t i = 1; i < ends.size(); ++i) ends[i] += ends[i - 1];
  edges.resize(changes.size());
  std::vector<int32_t> next(ends);
  for (const auto& change : changes) edges[next[change.Line - first_line]++] = change.Y;
  for (int line = first_line; line < end_line; ++line) {
    const int32_t begin = ends[line - first_line];
    const int32_t end = ends[line - first_line + 1];
    if (begin == end) continue;
    search(std::span(edges).subspan(begin, end - begin),
           PixelWay{{line + 0.5 - 0.5 * lean, 0}, {static_cast<double>(lean), 1}});
  }
}

// Gathers what parallel lines found: where the places continue each other, something runs across the lines.
class HitChains {
 public:
  struct Chain {
    int Count;     // of lines, one after another
    double Slope;  // pixels along the lines for one across them
    double Line;   // where its middle is
    double Place;
  };

  // Places lie between `first` and `end`. `kinds` are found apart from each other.
  HitChains(double first, double end, int kinds)
      : first_(first),
        kinds_(kinds),
        last_hits_(static_cast<size_t>(kinds) * (static_cast<size_t>((end - first) / kBucket) + 4)) {}

  // `line` grows from line to line.
  Chain Add(int kind, double line, double place, double module) {
    constexpr double kPatience = 3 * kSearchedLineStep;
    constexpr double kMostGrowth = 0.15;
    Hit hit{line, place, module, 1, line, place};
    const int bucket = static_cast<int>((place - first_) / kBucket) + 1;
    for (int i = bucket - 1; i <= bucket + 1; ++i) {
      const Hit& last = last_hits_[kinds_ * i + kind];
      const double lines = line - last.Line;
      if (last.Count < hit.Count || lines <= 0 || lines > kPatience) continue;
      // Straight on, once it is known where that is.
      const bool has_slope = last.Line - last.FirstLine >= kPatience;
      const double slope = has_slope ? (last.Place - last.FirstPlace) / (last.Line - last.FirstLine) : 0;
      const double reach = has_slope ? 0.2 * lines + 1 : 1.1 * lines + 1;
      if (std::abs(place - last.Place - slope * lines) > reach) continue;
      if (std::abs(module - last.Module) > kMostGrowth * module) continue;
      hit.Count = last.Count + 1;
      hit.FirstLine = last.FirstLine;
      hit.FirstPlace = last.FirstPlace;
    }
    last_hits_[kinds_ * bucket + kind] = hit;
    return {hit.Count, hit.Count == 1 ? 0 : (place - hit.FirstPlace) / (line - hit.FirstLine),
            (line + hit.FirstLine) / 2, (place + hit.FirstPlace) / 2};
  }

 private:
  static constexpr int kBucket = 8;

  struct Hit {
    double Line = 0;
    double Place = 0;
    double Module = 0;
    int Count = 0;
    double FirstLine = 0;  // where the chain begins
    double FirstPlace = 0;
  };

  double first_;
  int kinds_;
  std::vector<Hit> last_hits_;  // by place on the line, then by kind
};

}  // namespace tavix
