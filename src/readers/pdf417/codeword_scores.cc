#include "readers/pdf417/codeword_scores.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <vector>

#include "readers/pdf417/pattern_likeness.h"
#include "symbology/pdf417_patterns.h"

namespace tavix {
namespace {

constexpr int kModules = CodewordScores::kModules;
constexpr int kSamples = CodewordScores::kSamples;
static_assert(CodewordScores::kSamplesPerModule == GuardSamples::kPerModule);  // what ShareOfModule counts in
constexpr int kValues = 929;

// Takes the mean and the even slope out of a row of samples.
void RemoveSlope(std::array<float, kSamples>& samples) {
  constexpr float kMiddle = (kSamples - 1) / 2.0f;
  float sum = 0, moment = 0, square = 0;
  for (int i = 0; i < kSamples; ++i) {
    const float x = static_cast<float>(i) - kMiddle;
    sum += samples[i];
    moment += x * samples[i];
    square += x * x;
  }
  for (int i = 0; i < kSamples; ++i) {
    samples[i] -= sum / kSamples + (static_cast<float>(i) - kMiddle) * moment / square;
  }
}

// Which modules of a codeword are dark, the first one highest.
uint32_t ToModules(uint32_t widths) {
  uint32_t modules = 0;
  uint32_t dark = 1;
  for (int shift = 28; shift >= 0; shift -= 4) {
    for (uint32_t width = widths >> shift & 15; width > 0; --width) modules = modules << 1 | dark;
    dark ^= 1;
  }
  return modules;
}

struct Pattern {
  uint8_t Left;   // the modules 1 to 7
  uint8_t Right;  // 8 to 15
  float Scale;    // 1 through the length of the blurred pattern as a vector
};

// The patterns of a cluster in the order of `Left`, and where those begin that share one.
struct SortedPatterns {
  struct Group {
    int First;
    int End;
    float MostScale;
  };

  std::array<Pattern, kValues> Patterns;
  std::vector<Group> Groups;

  void Sort(const std::array<Pattern, kValues>& patterns) {
    Patterns = patterns;
    std::sort(Patterns.begin(), Patterns.end(), [](const Pattern& a, const Pattern& b) { return a.Left < b.Left; });
    for (int i = 0; i < kValues; ++i) {
      if (i == 0 || Patterns[i].Left != Patterns[i - 1].Left) Groups.push_back({i, i, 0});
      Groups.back().End = i + 1;
      Groups.back().MostScale = std::max(Groups.back().MostScale, Patterns[i].Scale);
    }
  }
};

struct PatternSet {
  // What each module adds to each sample, darkness positive; the last one is the first bar behind the codeword.
  std::array<std::array<float, kModules + 1>, kSamples> Shares;
  std::array<std::array<Pattern, kValues>, 3> Patterns;  // by cluster and value
  std::array<SortedPatterns, 3> Sorted;

  explicit PatternSet(int blur) {
    std::array<std::array<float, kSamples>, kModules + 1> pulses;
    for (int module = 0; module <= kModules; ++module) {
      const int middle = module * CodewordScores::kSamplesPerModule + CodewordScores::kSamplesPerModule / 2;
      for (int i = 0; i < kSamples; ++i) pulses[module][i] = ShareOfModule(i - middle, blur);
      RemoveSlope(pulses[module]);
      for (int i = 0; i < kSamples; ++i) Shares[i][module] = pulses[module][i];
    }
    // The length of a sum of vectors, from the products of each two of them.
    std::array<std::array<float, kModules + 1>, kModules + 1> products;
    for (int a = 0; a <= kModules; ++a) {
      for (int b = 0; b <= kModules; ++b) {
        products[a][b] = std::inner_product(pulses[a].begin(), pulses[a].end(), pulses[b].begin(), 0.0f);
      }
    }
    for (int cluster = 0; cluster < 3; ++cluster) {
      for (int value = 0; value < kValues; ++value) {
        const uint32_t modules = ToModules(kPdf417Patterns[cluster][value]);
        const uint32_t dark = modules << 1 | 1;  // with the bar behind the codeword
        float square = 0;
        for (uint32_t a = dark; a != 0; a &= a - 1) {
          for (uint32_t b = dark; b != 0; b &= b - 1) {
            square += products[kModules - std::countr_zero(a)][kModules - std::countr_zero(b)];
          }
        }
        Patterns[cluster][value] = {static_cast<uint8_t>(modules >> 9 & 127), static_cast<uint8_t>(modules >> 1),
                                    1 / std::sqrt(square)};
      }
      Sorted[cluster].Sort(Patterns[cluster]);
    }
  }
};

const PatternSet& GetPatterns(int blur) {
  static const std::array<PatternSet, kBlurs.size()> sets = {PatternSet(0), PatternSet(1), PatternSet(2)};
  return sets[blur];
}

// The sums of all subsets of `count` weights, the first weight being the highest bit.
void SumSubsets(const float* weights, int count, float first_sum, float* sums) {
  sums[0] = first_sum;
  int known = 1;
  for (int i = count - 1; i >= 0; --i) {
    for (int j = 0; j < known; ++j) sums[known + j] = sums[j] + weights[i];
    known *= 2;
  }
}

}  // namespace

CodewordScores::CodewordScores(std::span<const float> grays, int blur) : blur_(blur) {
  constexpr float kLeastContrast = 2;  // gray levels
  const PatternSet& set = GetPatterns(blur);
  std::array<float, kSamples> samples;
  std::copy_n(grays.begin(), kSamples, samples.begin());
  RemoveSlope(samples);
  float square = 0;
  for (float sample : samples) square += sample * sample;
  const float scale = -1 / std::sqrt(std::max(square, kSamples * kLeastContrast * kLeastContrast));

  std::array<float, kModules + 1> weights{};
  for (int i = 0; i < kSamples; ++i) {
    for (int module = 0; module <= kModules; ++module) weights[module] += scale * samples[i] * set.Shares[i][module];
  }
  SumSubsets(weights.data() + 1, 7, weights[0] + weights[kModules], left_.data());
  SumSubsets(weights.data() + 8, 8, 0, right_.data());
  most_right_ = *std::max_element(right_.begin(), right_.end());
}

float CodewordScores::Get(int cluster_index, int value) const {
  const Pattern& pattern = GetPatterns(blur_).Patterns[cluster_index][value];
  return (left_[pattern.Left] + right_[pattern.Right]) * pattern.Scale;
}

CodewordScores::Match CodewordScores::FindBest(int cluster_index, int first, int end) const {
  const auto& patterns = GetPatterns(blur_).Patterns[cluster_index];
  Match match;
  for (int value = first; value < end; ++value) {
    const Pattern& pattern = patterns[value];
    const float score = (left_[pattern.Left] + right_[pattern.Right]) * pattern.Scale;
    if (score > match.Score) {
      match = {value, score, match.Score};
    } else if (score > match.NextScore) {
      match.NextScore = score;
    }
  }
  return match;
}

float CodewordScores::FindBestScore(int cluster_index) const {
  const SortedPatterns& sorted = GetPatterns(blur_).Sorted[cluster_index];
  float best = -1;
  for (const SortedPatterns::Group& group : sorted.Groups) {
    const float left = left_[sorted.Patterns[group.First].Left];
    // Most left halves fit so badly that no right half makes up for it.
    if (std::max(left + most_right_, 0.0f) * group.MostScale <= best) continue;
    for (int i = group.First; i < group.End; ++i) {
      best = std::max(best, (left + right_[sorted.Patterns[i].Right]) * sorted.Patterns[i].Scale);
    }
  }
  return best;
}

}  // namespace tavix
