#include "readers/linear/pattern_table.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace tavix {
namespace {

// Patterns of equal total width differ in their first elements already, so that a short index tells them apart.
constexpr int kIndexBits = 10;
constexpr uint8_t kNoValue = 255;
constexpr size_t kMaxPatterns = 128;

// The places of the edges of a pattern, from its first to its last, as shares of its width and with their mean at 0.
using EdgePlaces = std::array<float, PatternTable::kMaxElements + 1>;

template <typename Width>
EdgePlaces FindEdges(std::span<const Width> widths) {
  EdgePlaces edges{};
  float mean = 0;
  for (size_t i = 0; i < widths.size(); ++i) {
    edges[i + 1] = edges[i] + static_cast<float>(widths[i]);
    mean += edges[i + 1];
  }
  const float total = edges[widths.size()];
  mean /= static_cast<float>(widths.size() + 1);
  for (size_t i = 0; i <= widths.size(); ++i) edges[i] = (edges[i] - mean) / total;
  return edges;
}

}  // namespace

PatternTable::PatternTable(std::span<const std::string_view> patterns) { Index(patterns, 2); }

PatternTable::PatternTable(std::span<const std::string_view> patterns, WideRatio ratio) : ratio_(ratio) {
  Index(patterns, 1);
}

void PatternTable::Index(std::span<const std::string_view> patterns, int element_bits) {
  element_count_ = static_cast<int>(patterns[0].size());
  min_narrow_ = element_count_;
  values_by_key_.assign(size_t{1} << std::min(kIndexBits, element_count_ * element_bits), kNoValue);
  for (std::string_view pattern : patterns) {
    uint32_t key = 0;
    std::array<uint8_t, kMaxElements> widths{};
    for (int i = 0; i < element_count_; ++i) {
      widths[i] = static_cast<uint8_t>(pattern[i] - '0');
      uint32_t code = element_bits == 1 ? widths[i] > 1 : widths[i] - 1;
      key |= code << (i * element_bits);
    }
    int narrow = static_cast<int>(std::count(pattern.begin(), pattern.end(), '1'));
    min_narrow_ = std::min(min_narrow_, narrow);
    max_narrow_ = std::max(max_narrow_, narrow);
    uint8_t& value = values_by_key_[key % values_by_key_.size()];
    if (value == kNoValue) value = static_cast<uint8_t>(keys_.size());
    keys_.push_back(key);
    widths_.push_back(widths);
  }
  edges_.resize((element_count_ + 1) * Size());
  for (size_t value = 0; value < Size(); ++value) {
    const EdgePlaces edges = FindEdges(Widths(static_cast<int>(value)));
    for (int edge = 0; edge <= element_count_; ++edge) edges_[edge * Size() + value] = edges[edge];
  }
  greatest_width_ = HasNarrowAndWide() ? static_cast<float>(min_narrow_) +
                                             static_cast<float>(element_count_ - min_narrow_) * ratio_.Greatest
                                       : std::accumulate(widths_[0].begin(), widths_[0].end(), 0.0f);
}

NearestPatterns PatternTable::FindNearest(std::span<const float> widths, size_t first, size_t count) const {
  std::array<float, kMaxPatterns> distances{};
  const EdgePlaces edges = FindEdges(widths);
  for (size_t edge = 0; edge <= widths.size(); ++edge) {
    const float* __restrict places = &edges_[edge * Size() + first];
    for (size_t pattern = 0; pattern < count; ++pattern) {
      const float difference = places[pattern] - edges[edge];
      distances[pattern] += difference * difference;
    }
  }

  constexpr float kNone = std::numeric_limits<float>::max();
  NearestPatterns nearest = {{0, 0}, {kNone, kNone}};
  for (size_t pattern = 0; pattern < count; ++pattern) {
    if (distances[pattern] >= nearest.Distances[1]) continue;
    const size_t rank = distances[pattern] < nearest.Distances[0] ? 0 : 1;
    if (rank == 0) nearest = {{0, nearest.Values[0]}, {0, nearest.Distances[0]}};
    nearest.Values[rank] = static_cast<int>(first + pattern);
    nearest.Distances[rank] = distances[pattern];
  }
  return nearest;
}

int PatternTable::Find(uint32_t key) const {
  uint8_t value = values_by_key_[key % values_by_key_.size()];
  return value != kNoValue && keys_[value] == key ? value : -1;
}

PatternMatch PatternTable::MatchModules(const int32_t* runs) const {
  int64_t total = 0;
  for (int i = 0; i < element_count_; ++i) total += runs[i];
  if (total <= 0) return {};
  const float modules_per_pixel = greatest_width_ / static_cast<float>(total);
  uint32_t key = 0;
  for (int i = 0; i < element_count_; ++i) {
    uint32_t code = static_cast<uint32_t>(static_cast<float>(runs[i]) * modules_per_pixel + 0.5f) - 1;
    if (code > 3) return {};
    key |= code << (2 * i);
  }
  return {Find(key), 1 / modules_per_pixel};
}

PatternMatch PatternTable::MatchNarrowWide(const int32_t* runs) const {
  const int count = element_count_;
  int64_t sum = 0;
  for (int i = 0; i < count; ++i) sum += runs[i];

  // Wide is what is wider than the mean.
  uint32_t wide = 0;
  int wide_count = 0;
  int64_t wide_sum = 0;
  int32_t widest_narrow = 0;
  for (int i = 0; i < count; ++i) {
    if (int64_t{runs[i]} * count > sum) {
      wide |= 1u << i;
      wide_sum += runs[i];
      ++wide_count;
    } else {
      widest_narrow = std::max(widest_narrow, runs[i]);
    }
  }
  if (wide_count < count - max_narrow_) return {};

  // Too many: the least wide ones are narrow after all, unless they stand out clearly.
  for (; wide_count > count - min_narrow_; --wide_count) {
    int least = -1;
    for (int i = 0; i < count; ++i) {
      if ((wide >> i & 1) && (least < 0 || runs[i] < runs[least])) least = i;
    }
    if (widest_narrow > 4 && static_cast<float>(runs[least]) > ratio_.Least * static_cast<float>(widest_narrow)) {
      return {};
    }
    wide &= ~(1u << least);
    wide_sum -= runs[least];
    widest_narrow = runs[least];
  }

  const float narrow_mean = static_cast<float>(sum - wide_sum) / static_cast<float>(count - wide_count);
  if (static_cast<float>(widest_narrow) >= 2 * narrow_mean) return {};
  if (wide_count > 0) {
    const float ratio = static_cast<float>(wide_sum) / static_cast<float>(wide_count) / narrow_mean;
    if (ratio < ratio_.Least || ratio > ratio_.Greatest) return {};
  }
  return {Find(wide), narrow_mean};
}

}  // namespace tavix
