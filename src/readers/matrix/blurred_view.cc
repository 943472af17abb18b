#include "readers/matrix/blurred_view.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <vector>

#include "imaging/gray_sampler.h"

namespace tavix {
namespace {

constexpr int kMargin = ModuleChooser::kMargin;
constexpr int kPaperAround = 1;  // modules: what lies farther away may be anything

// Solves a x = b by Cholesky's method; `a` is symmetric and positive, and only its lower half counts. Both are
// overwritten, `b` with the solution. False when there is none.
bool SolveSymmetric(std::span<double> a, std::span<double> b) {
  const int count = static_cast<int>(b.size());
  auto at = [&](int row, int column) -> double& { return a[row * count + column]; };
  for (int i = 0; i < count; ++i) {
    for (int j = 0; j <= i; ++j) {
      double rest = at(i, j);
      for (int k = 0; k < j; ++k) rest -= at(i, k) * at(j, k);
      if (i == j && !(rest > 0)) return false;
      at(i, j) = i == j ? std::sqrt(rest) : rest / at(j, j);
    }
  }
  for (int i = 0; i < count; ++i) {
    for (int k = 0; k < i; ++k) b[i] -= at(i, k) * b[k];
    b[i] /= at(i, i);
  }
  for (int i = count - 1; i >= 0; --i) {
    for (int k = i + 1; k < count; ++k) b[i] -= at(k, i) * b[k];
    b[i] /= at(i, i);
  }
  return true;
}

double Sum(const std::array<double, 6>& factors, const std::array<double, 6>& terms) {
  return std::inner_product(factors.begin(), factors.end(), terms.begin(), 0.0);
}

BlurShares Square(BlurShares shares) {
  for (float& share : shares) share *= share;
  return shares;
}

}  // namespace

BlurredView::BlurredView(const GrayImage& image, const Corners& corners, float radius)
    : image_(image), corners_(corners), columns_(corners.Width - 3), rows_(corners.Height - 3), radius_(radius) {
  for (FloatImage& grays : grays_) grays = FloatImage(columns_ + 2 * kMargin, rows_ + 2 * kMargin);
  SampleGrays();
}

bool BlurredView::Fit(const FloatImage& dark, const FloatImage& variances, Freedom freedom) {
  constexpr float kBlurStep = 0.08f;
  const int terms_used = freedom == Freedom::Curved ? kTerms : 3;
  const int light_count = 2 * terms_used;
  const int count = freedom == Freedom::Light ? light_count : 2 * light_count + 1;
  std::vector<double> squares(count * count), products(count), factors(count);

  const BlurKernel kernel(radius_);
  const BlurKernel wider(radius_ + kBlurStep);
  FloatImage shares = dark.Clone(), across = dark.Clone(), down = dark.Clone(), blurred = dark.Clone();
  FloatImage uncertainties = dark.Clone();
  for (int sample = 0; sample < kModuleSamples; ++sample) {
    SpreadModules(dark, kernel.Shares[sample], shares);
    SpreadModules(variances, Square(kernel.Shares[sample]), uncertainties);
    if (freedom != Freedom::Light) {
      SpreadModules(dark, kernel.GrowthAcross[sample], across);
      SpreadModules(dark, kernel.GrowthDown[sample], down);
      SpreadModules(dark, wider.Shares[sample], blurred);
    }
    VisitModules(sample, [&](size_t module, const Terms& terms) {
      const double weight = noise_ * noise_ / (noise_ * noise_ + uncertainties.Pixels[module]);
      if (weight < 0.02) return;
      const double contrast = Sum(contrast_, terms);
      const float share = shares.Pixels[module];
      double* factor = factors.data();
      for (int i = 0; i < terms_used; ++i) {
        factor[i] = terms[i];
        factor[terms_used + i] = -share * terms[i];
      }
      if (freedom != Freedom::Light) {
        factor += light_count;
        for (int i = 0; i < terms_used; ++i) {
          factor[i] = -contrast * across.Pixels[module] * terms[i];
          factor[terms_used + i] = -contrast * down.Pixels[module] * terms[i];
        }
        factor[light_count] = -contrast * (blurred.Pixels[module] - share) / kBlurStep;
      }
      for (int i = 0; i < count; ++i) {
        const double weighted = weight * factors[i];
        for (int j = 0; j <= i; ++j) squares[i * count + j] += weighted * factors[j];
        products[i] += weighted * grays_[sample].Pixels[module];
      }
    });
  }

  // What the known modules say little about stays near to what it was.
  constexpr double kInertia = 0.02;
  for (int i = 0; i < count; ++i) {
    squares[i * count + i] += kInertia * (i < light_count ? 1 : contrast_[0] * contrast_[0]);
  }
  if (!SolveSymmetric(squares, products)) return false;
  const double* solution = products.data();
  for (int i = 0; i < terms_used; ++i) {
    paper_[i] = solution[i];
    contrast_[i] = solution[terms_used + i];
  }
  if (freedom != Freedom::Light) {
    solution += light_count;
    for (int i = 0; i < terms_used; ++i) {
      shift_across_[i] -= solution[i];
      shift_down_[i] -= solution[terms_used + i];
    }
    constexpr double kMostChange = 0.2;
    constexpr float kLeastRadius = 0.3f, kMostRadius = 1.6f;
    const double change = std::clamp(solution[light_count], -kMostChange, kMostChange);
    radius_ = std::clamp(radius_ + static_cast<float>(change), kLeastRadius, kMostRadius);
    SampleGrays();
  }
  MeasureNoise(dark, variances);
  return contrast_[0] > 0;
}

DarknessSamples BlurredView::MeasureDarkness() const {
  constexpr double kLeastContrast = 5;  // gray levels
  DarknessSamples darkness;
  for (int sample = 0; sample < kModuleSamples; ++sample) {
    darkness[sample] = FloatImage(grays_[sample].Width, grays_[sample].Height);
    VisitModules(sample, [&](size_t module, const Terms& terms) {
      const double contrast = std::max(Sum(contrast_, terms), kLeastContrast);
      darkness[sample].Pixels[module] =
          static_cast<float>((Sum(paper_, terms) - grays_[sample].Pixels[module]) / contrast);
    });
  }
  return darkness;
}

Vector2 BlurredView::At(double x, double y) const {
  const Terms terms = TermsAt(x, y);
  x += Sum(shift_across_, terms) + 1;
  y += Sum(shift_down_, terms) + 1;
  const int column = static_cast<int>(std::clamp(x, 0.0, corners_.Width - 2.0));
  const int row = static_cast<int>(std::clamp(y, 0.0, corners_.Height - 2.0));
  const double right = x - column;
  const double below = y - row;
  const Vector2* upper = corners_.Row(row) + column;
  const Vector2* lower = corners_.Row(row + 1) + column;
  return (1 - below) * ((1 - right) * upper[0] + right * upper[1]) +
         below * ((1 - right) * lower[0] + right * lower[1]);
}

BlurredView::Terms BlurredView::TermsAt(double x, double y) const {
  x = 2 * x / columns_ - 1;
  y = 2 * y / rows_ - 1;
  return {1, x, y, x * y, x * x, y * y};
}

void BlurredView::SampleGrays() {
  for (int sample = 0; sample < kModuleSamples; ++sample) {
    for (int row = -kPaperAround; row < rows_ + kPaperAround; ++row) {
      float* grays = grays_[sample].Row(row + kMargin) + kMargin;
      const double y = row + (sample / kSampleSide + 0.5) / kSampleSide;
      for (int column = -kPaperAround; column < columns_ + kPaperAround; ++column) {
        grays[column] = SampleGray(image_, At(column + (sample % kSampleSide + 0.5) / kSampleSide, y));
      }
    }
  }
}

void BlurredView::MeasureNoise(const FloatImage& dark, const FloatImage& variances) {
  constexpr float kLeastNoise = 0.02f;
  const DarknessSamples darkness = MeasureDarkness();
  const BlurKernel kernel(radius_);
  FloatImage shares = dark.Clone(), uncertainties = dark.Clone();
  double squares = 0, weights = 0;
  for (int sample = 0; sample < kModuleSamples; ++sample) {
    SpreadModules(dark, kernel.Shares[sample], shares);
    SpreadModules(variances, Square(kernel.Shares[sample]), uncertainties);
    VisitModules(sample, [&](size_t module, const Terms&) {
      const float weight = noise_ * noise_ / (noise_ * noise_ + uncertainties.Pixels[module]);
      const float error = darkness[sample].Pixels[module] - shares.Pixels[module];
      squares += weight * error * error;
      weights += weight;
    });
  }
  noise_ = std::max(static_cast<float>(std::sqrt(squares / weights)), kLeastNoise);
}

// Tells of each module with paper around its index, and the place of its sample as terms.
template <typename Visit>
void BlurredView::VisitModules(int sample, Visit visit) const {
  for (int row = -kPaperAround; row < rows_ + kPaperAround; ++row) {
    const double y = row + (sample / kSampleSide + 0.5) / kSampleSide;
    for (int column = -kPaperAround; column < columns_ + kPaperAround; ++column) {
      const double x = column + (sample % kSampleSide + 0.5) / kSampleSide;
      visit(static_cast<size_t>(row + kMargin) * (columns_ + 2 * kMargin) + column + kMargin, TermsAt(x, y));
    }
  }
}

}  // namespace tavix
