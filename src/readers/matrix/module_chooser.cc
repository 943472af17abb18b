#include "readers/matrix/module_chooser.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tavix {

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
        Shared(j % kBlurSide - i % kBlurSide, j / kBlurSide - i / kBlurSide) += shares[i] * shares[j];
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

void ModuleChooser::Choose(FloatImage& dark, FloatImage& doubt, float noise) {
  std::vector<float> known = std::vector<float>(dark.Pixels.begin(), dark.Pixels.end());
  for (int i : unknown_) known[i] = 0.5f;
  std::fill(dark.Pixels.begin(), dark.Pixels.end(), 0.0f);
  dark_ = dark.Pixels.data();
  for (size_t i = 0; i < known.size(); ++i) {
    if (known[i] != 0) SetModule(static_cast<int>(i), known[i]);
  }
  ChooseGradually();
  FlipWrong();

  // Grid and light are not right yet while the modules are chosen: the noise is no normal one, and has long tails.
  const float scale = 1 / (8 * noise * noise);
  for (int i : unknown_) {
    const float cost = CostOfFlipping(i);
    float least = cost;
    VisitPartners(i, [&](int, float with_partner) { least = std::min(least, with_partner); });
    const float chance = 1 / (1 + std::exp(scale * std::max(least, 0.0f)));
    doubt.Pixels[i] = chance * (1 - chance);
  }
}

void ModuleChooser::SetModule(int index, float value) {
  const float change = value - dark_[index];
  if (change == 0) return;
  dark_[index] = value;
  const float* shared = shared_.data();
  for (int down = -kMargin; down <= kMargin; ++down, shared += kSide) {
    float* unexplained = unexplained_.data() + index + down * width_ - kMargin;
    for (int i = 0; i < kSide; ++i) unexplained[i] -= change * shared[i];
  }
}

// By how much the error grows.
float ModuleChooser::CostOfFlipping(int index) const {
  return shared_[kSide * kSide / 2] - 2 * (1 - 2 * dark_[index]) * unexplained_[index];
}

// Tells of each unknown module beside this one what it costs to flip both.
template <typename Visit>
void ModuleChooser::VisitPartners(int index, Visit visit) const {
  const float own = CostOfFlipping(index);
  for (int down = -kBlurReach; down <= kBlurReach; ++down) {
    for (int across = -kBlurReach; across <= kBlurReach; ++across) {
      const int other = index + down * width_ + across;
      if (other == index || !is_unknown_[other]) continue;
      const float shared = shared_[(down + kMargin) * kSide + across + kMargin];
      visit(other, own + CostOfFlipping(other) + 2 * (1 - 2 * dark_[index]) * (1 - 2 * dark_[other]) * shared);
    }
  }
}

// Starts with shades of gray, for which there is one best answer, and drives them to black and white step by step: a
// choice made early would force its neighbours into wrong ones.
void ModuleChooser::ChooseGradually() {
  constexpr int kSteps = 12;
  constexpr int kSweeps = 4;
  const float curvature = shared_[kSide * kSide / 2];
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

// Flips single modules and pairs as long as that explains more.
void ModuleChooser::FlipWrong() {
  constexpr int kMostSweeps = 20;
  constexpr float kLeastGain = 1e-5f;
  bool has_changed = true;
  for (int sweep = 0; sweep < kMostSweeps && has_changed; ++sweep) {
    has_changed = false;
    for (int i : unknown_) {
      float least = CostOfFlipping(i);
      int partner = i;
      VisitPartners(i, [&](int other, float cost) {
        if (cost < least) {
          least = cost;
          partner = other;
        }
      });
      if (least > -kLeastGain) continue;
      SetModule(i, 1 - dark_[i]);
      if (partner != i) SetModule(partner, 1 - dark_[partner]);
      has_changed = true;
    }
  }
}

}  // namespace tavix
