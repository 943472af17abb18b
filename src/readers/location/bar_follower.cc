#include "readers/location/bar_follower.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace tavix {
namespace {

// What a row across bars looks like, to find them in other rows.
class BarImprint {
 public:
  BarImprint(const BoxSampler& band, int first_column, int last_column)
      : sampler_(band),
        first_column_(first_column),
        grays_(last_column - first_column + 1),
        row_(grays_.size() + 2),
        count_(static_cast<double>(grays_.size())) {
    const int height = std::max(band.Height(), 1);
    for (int y = 0; y < height; ++y) {
      band.ReadRow(y, first_column_, static_cast<int>(grays_.size()), row_.data());
      for (size_t x = 0; x < grays_.size(); ++x) grays_[x] += row_[x];
    }
    double squares = 0;
    for (int32_t& gray : grays_) {
      gray /= height;
      sum_ += gray;
      squares += static_cast<double>(gray) * gray;
    }
    variance_ = squares - sum_ * sum_ / count_;
  }

  // The row of the box in which the bars show best.
  int FindBestRow() {
    constexpr int kMaxRows = 32;
    const int step = sampler_.Height() / kMaxRows + 1;
    int best = 0;
    double greatest = -1;
    for (int row = step / 2; row < sampler_.Height(); row += step) {
      ReadRow(row, 0);
      const double likeness = Correlate(row_.data() + 1);
      if (likeness <= greatest) continue;
      greatest = likeness;
      best = row;
    }
    return best;
  }

  // Looks for the bars in a row, shifted by `shift` columns or one more or less, and corrects the shift.
  bool FindIn(int row, int& shift) {
    constexpr double kAlike = 0.6;
    ReadRow(row, shift);
    std::array<double, 3> likeness;
    for (int i = 0; i < 3; ++i) likeness[i] = Correlate(row_.data() + i);
    likeness[1] *= 1.02;  // as before, if in doubt
    const auto best = std::max_element(likeness.begin(), likeness.end());
    if (*best < kAlike) return false;
    shift += static_cast<int>(best - likeness.begin()) - 1;
    return true;
  }

 private:
  void ReadRow(int row, int shift) {
    sampler_.ReadRow(row, first_column_ + shift - 1, static_cast<int>(row_.size()), row_.data());
  }

  // Pearson's correlation; 0 for a row of little contrast.
  double Correlate(const uint8_t* row) const {
    constexpr double kLeastVariance = 0.1;  // of that of the bars
    double sum = 0;
    double squares = 0;
    double products = 0;
    constexpr size_t kBlock = 8192;  // its sums fit 32 bits
    for (size_t start = 0; start < grays_.size(); start += kBlock) {
      const size_t end = std::min(start + kBlock, grays_.size());
      int32_t block_sum = 0;
      int32_t block_squares = 0;
      int32_t block_products = 0;
      for (size_t i = start; i < end; ++i) {
        block_sum += row[i];
        block_squares += row[i] * row[i];
        block_products += row[i] * grays_[i];
      }
      sum += block_sum;
      squares += block_squares;
      products += block_products;
    }
    const double variance = squares - sum * sum / count_;
    if (variance <= kLeastVariance * variance_) return 0;
    return (products - sum * sum_ / count_) / std::sqrt(variance * variance_);
  }

  const BoxSampler& sampler_;
  int first_column_;
  std::vector<int32_t> grays_;
  std::vector<uint8_t> row_;
  double count_;
  double sum_ = 0;
  double variance_ = 0;  // times the count
};

}  // namespace

Quadrilateral FollowBars(const OrientedBox& band, float first, float last, const GrayImage& image) {
  constexpr int kStep = 2;
  constexpr int kMostUnlike = 3;  // steps: a scratch
  const BoxSampler sampler(band, image);
  const int first_column = static_cast<int>(first * (sampler.Width() - 1));
  const int last_column = static_cast<int>(last * (sampler.Width() - 1));
  BarImprint imprint(sampler, first_column, last_column);
  struct End {
    int Row;
    int Shift = 0;
  };
  auto follow = [&](End end, int step) {
    int shift = 0;
    int unlike = 0;
    for (int row = end.Row + step; unlike <= kMostUnlike; row += step) {
      if (imprint.FindIn(row, shift)) {
        end = {row, shift};
        unlike = 0;
      } else {
        ++unlike;
      }
    }
    return end;
  };
  const int start = imprint.FindBestRow();
  const End top = follow({start}, -kStep);
  const End bottom = follow({start}, kStep);
  auto get_point = [&](int column, End end) { return sampler.GetPoint(column + end.Shift, end.Row); };
  return sampler.ToCorners(get_point(first_column, top), get_point(last_column, top), get_point(first_column, bottom),
                           get_point(last_column, bottom));
}

}  // namespace tavix
