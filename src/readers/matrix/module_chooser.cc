#include "readers/matrix/module_chooser.h"

#include <algorithm>
#include <utility>

#include "base/point.h"

namespace tavix {
namespace {

constexpr float kNever = 1e9f;  // the cost of flipping what is known

}  // namespace

// The error is the sum over all samples of (darkness - share of each dark module)². It grows and falls with each module
// by a parabola, of which `unexplained_` is the slope and Shared(0, 0) the curvature.
ModuleChooser::ModuleChooser(const BlurKernel& kernel, const DarknessSamples& darkness, std::vector<int> unknown)
    : unknown_(std::move(unknown)),
      width_(darkness[0].Width),
      shared_{},
      unexplained_(darkness[0].Pixels.size()),
      is_unknown_(darkness[0].Pixels.size()) {
  for (int i : unknown_) is_unknown_[i] = 1;
  for (const BlurShares& shares : kernel.Shares) {
    for (int i = 0; i < kBlurSide * kBlurSide; ++i) {
      for (int j = 0; j < kBlurSide * kBlurSide; ++j) {
        const int across = j % kBlurSide - i % kBlurSide;
        const int down = j / kBlurSide - i / kBlurSide;
        shared_[(down + kMargin) * kSide + across + kMargin] += shares[i] * shares[j];
      }
    }
  }
  // A module gives its share to the samples around it, so their shares are seen from the other side.
  FloatImage sums(width_, darkness[0].Height);
  for (int sample = 0; sample < kModuleSamples; ++sample) {
    BlurShares turned = kernel.Shares[sample];
    std::reverse(turned.begin(), turned.end());
    SpreadModules(darkness[sample], turned, sums);
    for (size_t i = 0; i < unexplained_.size(); ++i) unexplained_[i] += sums.Pixels[i];
  }
}

void ModuleChooser::Choose(FloatImage& dark) {
  for (int i : unknown_) dark.Pixels[i] = 0.5f;
  dark_ = dark.Pixels.data();
  for (size_t i = 0; i < dark.Pixels.size(); ++i) {
    if (dark_[i] != 0) Explain(static_cast<int>(i), dark_[i]);
  }
  ChooseGradually();
  FlipWrong();
}

void ModuleChooser::SetModule(int index, float dark) {
  if (dark == dark_[index]) return;
  Explain(index, dark - dark_[index]);
  dark_[index] = dark;
}

// Takes what a module explains from what is left, if it becomes darker by `more`.
void ModuleChooser::Explain(int index, float more) {
  const float* shared = shared_.data();
  for (int down = -kMargin; down <= kMargin; ++down, shared += kSide) {
    float* unexplained = unexplained_.data() + index + down * width_ - kMargin;
    for (int i = 0; i < kSide; ++i) unexplained[i] -= more * shared[i];
  }
}

// By how much the error grows.
float ModuleChooser::CostOfFlipping(int index) const {
  return Shared(0, 0) - 2 * (1 - 2 * dark_[index]) * unexplained_[index];
}

// Starts with shades of gray, for which there is one best answer, and drives them to black and white step by step: a
// choice made early would force its neighbours into wrong ones.
void ModuleChooser::ChooseGradually() {
  constexpr int kSteps = 12;
  constexpr int kSweeps = 4;
  const float curvature = Shared(0, 0);
  for (int step = 0; step <= kSteps; ++step) {
    const float push = 0.95f * curvature * static_cast<float>(step) / kSteps;  // away from the middle
    for (int sweep = 0; sweep < kSweeps; ++sweep) {
      for (int i : unknown_) {
        const float best = (unexplained_[i] + curvature * dark_[i] - 0.5f * push) / (curvature - push);
        SetModule(i, std::clamp(best, 0.0f, 1.0f));
      }
    }
  }
  for (int i : unknown_) SetModule(i, dark_[i] > 0.5f ? 1.0f : 0.0f);
}

// Flips the modules of each block of 2 x 2 in all ways, as long as that explains more. Single flips are not enough:
// where dark and light take turns in a block, blur hardly tells it from its negative.
void ModuleChooser::FlipWrong() {
  constexpr int kMostSweeps = 20;
  bool has_changed = true;
  for (int sweep = 0; sweep < kMostSweeps && has_changed; ++sweep) {
    has_changed = false;
    for (int i : unknown_) has_changed |= ImproveBlock(i);
  }
}

// The block has this module at its top left.
bool ModuleChooser::ImproveBlock(int index) {
  constexpr float kLeastGain = 1e-5f;
  constexpr Point kPlaces[] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
  auto find_module = [&](int i) { return index + kPlaces[i].Y * width_ + kPlaces[i].X; };
  auto find_sign = [&](int i) { return 1 - 2 * dark_[find_module(i)]; };
  std::array<float, 16> costs{};  // by the flipped modules, a bit each
  int best = 0;
  for (int last = 0; last < 4; ++last) {
    const int bit = 1 << last;
    const float own = is_unknown_[find_module(last)] ? CostOfFlipping(find_module(last)) : kNever;
    for (int others = 0; others < bit; ++others) {
      float cost = costs[others] + own;
      for (int i = 0; i < last; ++i) {
        if (!(others >> i & 1)) continue;
        const float shared = Shared(kPlaces[last].X - kPlaces[i].X, kPlaces[last].Y - kPlaces[i].Y);
        cost += 2 * find_sign(last) * find_sign(i) * shared;
      }
      costs[others | bit] = cost;
      if (cost < costs[best] - kLeastGain) best = others | bit;
    }
  }
  for (int i = 0; i < 4; ++i) {
    if (best >> i & 1) SetModule(find_module(i), 1 - dark_[find_module(i)]);
  }
  return best != 0;
}

}  // namespace tavix
