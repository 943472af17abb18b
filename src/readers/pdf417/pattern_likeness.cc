#include "readers/pdf417/pattern_likeness.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <vector>

#include "symbology/micro_pdf417_tables.h"
#include "symbology/pdf417_patterns.h"

namespace tavix {
namespace {

constexpr float kContrast = 100;  // gray levels, of patterns

// The pattern with the space in front of it and the bar behind; behind the last guard there is paper.
GuardSamples MakePattern(Guard guard, uint64_t widths, int blur) {
  GuardSamples samples(guard);
  int place = 0;
  auto add_bar = [&](int width) {
    for (int module = 0; module < width; ++module) {
      const int middle = GuardSamples::MiddleOf(place + module);
      for (int i = 0; i < samples.Count(); ++i) samples[i] += kContrast * ShareOfModule(i - middle, blur);
    }
  };
  bool is_bar = true;
  for (int shift = 60; shift >= 0; shift -= 4) {
    const int width = static_cast<int>(widths >> shift & 15);
    if (width == 0) continue;  // in front of the first element
    if (is_bar) add_bar(width);
    place += width;
    is_bar = !is_bar;
  }
  if (guard != Guard::Stop) add_bar(2);
  samples.Normalise();
  return samples;
}

std::vector<GuardSamples> MakePatterns(Guard guard, int blur) {
  switch (guard) {
    case Guard::Start:
      return {MakePattern(guard, kPdf417StartPattern, blur)};
    case Guard::Stop:
      return {MakePattern(guard, kPdf417StopPattern, blur)};
    default:
      break;
  }
  std::vector<GuardSamples> patterns;
  for (uint32_t widths : guard == Guard::SideRowAddress ? kSideRowAddresses : kCenterRowAddresses) {
    patterns.push_back(MakePattern(guard, widths, blur));
  }
  return patterns;
}

}  // namespace

void GuardSamples::Normalise() {
  constexpr float kLeastContrast = 3;  // gray levels
  const float count = static_cast<float>(count_);
  const float mean = Sum([&](int i) { return values_[i]; }) / count;
  for (int i = 0; i < count_; ++i) values_[i] -= mean;
  const float square = Sum([&](int i) { return values_[i] * values_[i]; });
  contrast_ = std::sqrt(square / count);
  const float scale = 1 / std::sqrt(std::max(square, kLeastContrast * kLeastContrast * count));
  for (float& value : values_) value *= scale;
}

float GuardSamples::Correlate(const GuardSamples& other) const {
  return Sum([&](int i) { return values_[i] * other.values_[i]; });
}

template <typename GetValue>
float GuardSamples::Sum(GetValue get_value) const {
  constexpr int kLanes = 8;  // sums that don't wait for each other
  std::array<float, kLanes> sums{};
  for (int i = 0; i < count_; i += kLanes) {
    for (int lane = 0; lane < kLanes; ++lane) sums[lane] += get_value(i + lane);
  }
  return ((sums[0] + sums[1]) + (sums[2] + sums[3])) + ((sums[4] + sums[5]) + (sums[6] + sums[7]));
}

std::span<const GuardSamples> GetGuardPatterns(Guard guard, int blur) {
  static const std::vector<std::vector<GuardSamples>> patterns = [] {
    std::vector<std::vector<GuardSamples>> all;
    for (Guard kind : {Guard::Start, Guard::Stop, Guard::SideRowAddress, Guard::CenterRowAddress}) {
      for (int i = 0; i < static_cast<int>(kBlurs.size()); ++i) all.push_back(MakePatterns(kind, i));
    }
    return all;
  }();
  return patterns[static_cast<size_t>(guard) * kBlurs.size() + blur];
}

float ShareOfModule(int samples, int blur) {
  constexpr int kReach = 64;  // beyond it there is nothing of any module
  static const auto shares = [] {
    std::array<std::array<float, kReach>, kBlurs.size()> all;
    for (size_t i = 0; i < kBlurs.size(); ++i) {
      const double scale = 1 / (kBlurs[i] * std::sqrt(2.0));
      for (int distance = 0; distance < kReach; ++distance) {
        const double modules = static_cast<double>(distance) / GuardSamples::kPerModule;
        all[i][distance] =
            static_cast<float>((std::erf((modules + 0.5) * scale) - std::erf((modules - 0.5) * scale)) / 2);
      }
    }
    return all;
  }();
  const int distance = std::abs(samples);
  return distance < kReach ? shares[blur][distance] : 0;
}

}  // namespace tavix
