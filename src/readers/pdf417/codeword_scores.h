#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace tavix {

// How much a stretch of a symbol's row looks like each codeword: the correlation of its grays with the blurred pattern,
// from -1 to 1. Brightness, contrast and an even slope of the light don't matter, so no threshold is needed, and
// patterns are told apart that blur or a coarse picture leaves no edges of.
class CodewordScores {
 public:
  static constexpr int kModules = 17;
  static constexpr int kSamplesPerModule = 3;
  static constexpr int kSamples = kModules * kSamplesPerModule;

  static constexpr int kAllClusters = 3;  // in place of a cluster's index

  struct Match {
    int Value = 0;
    float Score = -1;
    float NextScore = -1;  // that of the next best value
  };

  // `grays` are the kSamples gray values from the first module to the last. `blur` is an index into kBlurs
  // (pattern_likeness.h).
  CodewordScores(std::span<const float> grays, int blur);

  float Get(int cluster_index, int value) const;
  Match FindBest(int cluster_index) const;
  // The best of all values of the cluster, or of all clusters; faster.
  float FindBestScore(int cluster_index) const;
  // The best of the values from `first` to `end` - 1.
  float FindBestScore(int cluster_index, int first, int end) const;

 private:
  int blur_;
  // What the dark ones among the modules 1 to 7 and 8 to 15 add to the correlation. The first module of a codeword is
  // always dark, the last one light.
  std::array<float, 128> left_;
  std::array<float, 256> right_;
  float most_right_;  // the greatest of them
};

}  // namespace tavix
