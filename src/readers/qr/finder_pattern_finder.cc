#include "readers/qr/finder_pattern_finder.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <span>

#include "readers/qr/finder_geometry.h"

namespace tavix {
namespace {

// --- Dark and light --------------------------------------------------------------------------------------------------

// 1 for each pixel that is darker than the mean of the window around it. Such a window follows shadows, and blur that
// leaves little of the difference between a thin ring and its surroundings does no harm. It is wider than the core of
// the patterns that are looked for, so that none of them has a hole.
class DarkPixels {
 public:
  explicit DarkPixels(const GrayImage& image)
      : image_(image), columns_(image.Width + 2 * kRadius + 8), pixels_(image.Width + 16, image.Height) {
    for (int y = -kRadius; y < kRadius; ++y) AddRow(y);
    for (int y = 0; y < image.Height; ++y) {
      AddRow(y + kRadius);
      CompareRow(y);
      RemoveRow(y - kRadius);
    }
  }

  // With a light pixel in front and light ones behind.
  const uint8_t* Row(int y) const { return pixels_.Row(y) + 1; }
  PixelLine GetRow(int y) const { return {Row(y), 1}; }
  PixelLine GetColumn(int x) const { return {Row(0) + x, pixels_.Width}; }

  // The pixels through (x, y) at 45 degrees, downwards to the right or, with slope -1, upwards.
  struct Diagonal {
    PixelLine Line;
    int Length;
    int Place;  // of (x, y)
  };
  Diagonal GetDiagonal(int x, int y, int slope) const {
    const int above = slope > 0 ? y : image_.Height - 1 - y;
    const int before = std::min(x, above);
    const int behind = std::min(image_.Width - x, image_.Height - above);
    return {{Row(y - slope * before) + x - before, ptrdiff_t{slope} * pixels_.Width + 1}, before + behind, before};
  }

 private:
  static constexpr int kRadius = 6;
  static constexpr int kSide = 2 * kRadius + 1;
  static constexpr int kLeastDifference = 4;  // gray levels: flat areas are light

  const uint8_t* ClippedRow(int y) const { return image_.Row(std::clamp(y, 0, image_.Height - 1)); }
  void AddRow(int y) { Add(columns_.data() + kRadius, ClippedRow(y), image_.Width); }
  void RemoveRow(int y) { Subtract(columns_.data() + kRadius, ClippedRow(y), image_.Width); }

  void CompareRow(int y) {
    // The columns at the edges stand for those outside.
    uint16_t* first = columns_.data() + kRadius;
    std::fill_n(columns_.data(), kRadius, first[0]);
    std::fill_n(first + image_.Width, kRadius, first[image_.Width - 1]);
    Compare(pixels_.Row(y) + 1, image_.Row(y), columns_.data(), image_.Width);
  }

  static void Add(uint16_t* __restrict sums, const uint8_t* __restrict row, int width) {
    for (int x = 0; x < width; ++x) sums[x] = static_cast<uint16_t>(sums[x] + row[x]);
  }
  static void Subtract(uint16_t* __restrict sums, const uint8_t* __restrict row, int width) {
    for (int x = 0; x < width; ++x) sums[x] = static_cast<uint16_t>(sums[x] - row[x]);
  }
  static void Compare(uint8_t* __restrict is_dark, const uint8_t* __restrict row, const uint16_t* __restrict columns,
                      int width) {
    for (int x = 0; x < width; ++x) {
      uint16_t sum = 0;
      for (int i = 0; i < kSide; ++i) sum = static_cast<uint16_t>(sum + columns[x + i]);
      is_dark[x] = static_cast<uint16_t>((row[x] + kLeastDifference) * kSide * kSide) < sum;
    }
  }

  const GrayImage& image_;
  std::vector<uint16_t> columns_;
  Raster<uint8_t> pixels_;
};

// The first pixels of the dark and light runs of a row, in turn, a dark one first: an even number.
void FindEdges(const uint8_t* is_dark, int width, std::vector<int32_t>& edges) {
  edges.resize(width + 1);
  int32_t* edge = edges.data();
  for (int x = 0; x <= width; x += 8) {
    uint64_t here, before;
    std::memcpy(&here, is_dark + x, 8);
    std::memcpy(&before, is_dark + x - 1, 8);
    for (uint64_t changes = here ^ before; changes != 0; changes &= changes - 1) {
      *edge++ = x + std::countr_zero(changes) / 8;
    }
  }
  edges.resize(edge - edges.data());
}

// --- The pattern -----------------------------------------------------------------------------------------------------

// Whether five runs have about the proportions 1 : 1 : 3 : 1 : 1. `most` is how many quarters of a module may be missing
// or too much; twice as many of the core.
bool HasFinderProportions(int first, int second, int core, int fourth, int fifth, int most) {
  const int total = first + second + core + fourth + fifth;
  const int tolerance = total * most / 4;  // sevenths of a pixel
  auto is_module = [&](int run) { return std::abs(7 * run - total) <= tolerance + 2; };
  return std::abs(7 * core - 3 * total) <= 2 * tolerance && is_module(first) && is_module(second) &&
         is_module(fourth) && is_module(fifth);
}

struct CrossSection {
  double Center;
  double ModuleLength;
};

// The pattern along a line of pixels, seen from one in its core.
std::optional<CrossSection> CrossFinder(PixelLine is_dark, int length, int start, int most_core, int most = 3) {
  if (!is_dark[start]) return std::nullopt;
  int ends[2][3];
  for (int side = 0; side < 2; ++side) {
    const int step = side == 0 ? -1 : 1;
    int place = start;
    for (int ring = 0; ring < 3; ++ring) {
      const int limit = ring == 0 ? most_core : 2 * most_core / 3 + 2;
      int count = 0;
      while (place >= 0 && place < length && is_dark[place] == (ring != 1)) {
        place += step;
        if (++count > limit) return std::nullopt;
      }
      if (ring < 2 && (place < 0 || place >= length)) return std::nullopt;
      ends[side][ring] = place;
    }
  }
  if (!HasFinderProportions(ends[0][1] - ends[0][2], ends[0][0] - ends[0][1], ends[1][0] - ends[0][0] - 1,
                            ends[1][1] - ends[1][0], ends[1][2] - ends[1][1], most)) {
    return std::nullopt;
  }
  return CrossSection{(ends[0][0] + 1 + ends[1][0]) / 2.0, (ends[1][2] - ends[0][2] - 1) / 7.0};
}

bool IsKnown(const std::vector<FinderPattern>& finders, Vector2 place) {
  return std::any_of(finders.begin(), finders.end(), [&](const FinderPattern& finder) {
    return Length(place - finder.Center) < 2.5 * finder.ModuleSize();
  });
}

}  // namespace

std::vector<FinderPattern> FindFinderPatterns(const GrayImage& image, const std::vector<FinderPattern>& known) {
  const DarkPixels dark(image);
  std::vector<int32_t> edges;
  std::vector<FinderPattern> finders;
  for (int y = 0; y < image.Height; ++y) {
    FindEdges(dark.Row(y), image.Width, edges);
    for (size_t i = 0; i + 5 < edges.size(); i += 2) {
      const int32_t* edge = &edges[i];
      const int core = edge[3] - edge[2];
      if (core < 3 || !HasFinderProportions(edge[1] - edge[0], edge[2] - edge[1], core, edge[4] - edge[3],
                                            edge[5] - edge[4], 3)) {
        continue;
      }
      const int x = (edge[2] + edge[3]) / 2;
      const auto column = CrossFinder(dark.GetColumn(x), image.Height, y, 3 * core);
      if (!column) continue;
      const int middle = static_cast<int>(column->Center);
      const auto row = CrossFinder(dark.GetRow(middle), image.Width, x, 3 * core);
      if (!row) continue;
      // Most of what is left is texture. A real pattern shows in every direction.
      auto shows_diagonally = [&](int slope) {
        const DarkPixels::Diagonal diagonal = dark.GetDiagonal(static_cast<int>(row->Center), middle, slope);
        return CrossFinder(diagonal.Line, diagonal.Length, diagonal.Place, 3 * core, 4).has_value();
      };
      if (!shows_diagonally(1) && !shows_diagonally(-1)) continue;
      const Vector2 center = {row->Center, column->Center};
      if (IsKnown(known, center) || IsKnown(finders, center)) continue;
      const auto finder = MeasureFinder(image, center, row->ModuleLength, column->ModuleLength);
      if (finder && !IsKnown(finders, finder->Center)) finders.push_back(*finder);
    }
  }
  return finders;
}

GrayImage HalveImage(const GrayImage& image) {
  GrayImage half(image.Width / 2, image.Height / 2, kUnfilled);
  for (int y = 0; y < half.Height; ++y) {
    const uint8_t* __restrict upper = image.Row(2 * y);
    const uint8_t* __restrict lower = image.Row(2 * y + 1);
    uint8_t* __restrict row = half.Row(y);
    for (int x = 0; x < half.Width; ++x) {
      row[x] = static_cast<uint8_t>((upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1] + 2) / 4);
    }
  }
  return half;
}

}  // namespace tavix
