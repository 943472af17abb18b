#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace tavix {

// A pattern found in the runs of a line.
struct PatternMatch {
  int Value = -1;         // -1: none fits
  float NarrowWidth = 0;  // one module, in pixels

  explicit operator bool() const { return Value >= 0; }
};

// The two patterns that come closest to a row of runs, the closest first.
struct NearestPatterns {
  std::array<int, 2> Values;
  std::array<float, 2> Distances;
};

// The patterns of one kind of characters - data, start or stop - of a linear symbology, and how to recognise them in
// the runs of a line. The value of a pattern is its place in the list it came from.
class PatternTable {
 public:
  static constexpr size_t kMaxElements = 10;

  // How much wider than narrow elements, on average, the wide ones of a character may be. For symbologies whose
  // elements are just narrow or wide.
  struct WideRatio {
    float Least;
    float Greatest;
  };

  PatternTable() = default;
  // Elements of 1 to 4 modules, a digit each. All patterns have the same number of elements, at most seven, and of
  // modules.
  explicit PatternTable(std::span<const std::string_view> patterns);
  // Narrow elements are written as 1, wide ones as any other digit.
  PatternTable(std::span<const std::string_view> patterns, WideRatio ratio);

  bool IsEmpty() const { return widths_.empty(); }
  size_t Size() const { return widths_.size(); }
  int ElementCount() const { return element_count_; }
  bool HasNarrowAndWide() const { return ratio_.Greatest > 0; }
  // The width of a pattern in narrow elements, at most.
  float GreatestWidth() const { return greatest_width_; }
  // The elements of a pattern, in modules.
  std::span<const uint8_t> Widths(int value) const { return {widths_[value].data(), size_t(element_count_)}; }

  // Looks at the first ElementCount() of the runs.
  PatternMatch Match(const int32_t* runs) const {
    return HasNarrowAndWide() ? MatchNarrowWide(runs) : MatchModules(runs);
  }
  // For runs that no pattern fits: the patterns whose edges lie closest to theirs, by the sum of the squares. Damage
  // moves each edge for itself, so this is the pattern that most likely stood there. There are fewer widths than
  // ElementCount() when the pattern is cut off.
  NearestPatterns FindNearest(std::span<const float> widths) const { return FindNearest(widths, 0, Size()); }
  // Only among `count` patterns from `first` on.
  NearestPatterns FindNearest(std::span<const float> widths, size_t first, size_t count) const;

 private:
  void Index(std::span<const std::string_view> patterns, int element_bits);
  int Find(uint32_t key) const;
  PatternMatch MatchModules(const int32_t* runs) const;
  PatternMatch MatchNarrowWide(const int32_t* runs) const;

  int element_count_ = 0;
  float greatest_width_ = 0;
  WideRatio ratio_{};
  // The fewest and the most narrow elements of a pattern.
  int min_narrow_ = 0;
  int max_narrow_ = 0;

  std::vector<std::array<uint8_t, kMaxElements>> widths_;
  // Patterns as numbers, some bits an element, and the value behind the lowest bits of each.
  std::vector<uint32_t> keys_;
  std::vector<uint8_t> values_by_key_;
  // Where the edges of the patterns lie: the first edge of all patterns, then the second of all, and so on, so that a
  // loop over the patterns runs over neighbours.
  std::vector<float> edges_;
};

}  // namespace tavix
