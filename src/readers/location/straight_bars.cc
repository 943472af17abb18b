#include "readers/location/straight_bars.h"

#include <algorithm>
#include <cstdint>
#include <numbers>
#include <vector>

#include "imaging/gray_sampler.h"
#include "imaging/vector2.h"

namespace tavix {

StraightBars::StraightBars(const OrientedBox& box, const BarSlant& slant, const GrayImage& picture)
    : sampler_(box, picture), slant_(slant), margin_(sampler_.Width() / 2 + 8) {
  constexpr int kMostRows = 18;
  constexpr float kMiddle = 0.8f;  // the ends of the bars may be cut off
  const float height = std::max(kMiddle * slant.Length, 1.0f);
  const int rows = std::clamp(static_cast<int>(height), 1, kMostRows);
  row_height_ = height / static_cast<float>(rows);
  middle_ = sampler_.ToBox(slant.Middle);

  image_ = GrayImage((sampler_.Width() + 2 * margin_) * kPerPixel, rows);
  // What lies beside the bars is not needed to find out how they lean.
  const int reach = GetShiftReach();
  Sample(picture, FirstColumn() - reach, LastColumn() + reach);
  MeasureSkew();
  Sample(picture, 0, image_.Width);
}

void StraightBars::Sample(const GrayImage& picture, int first_column, int last_column) {
  const float count = static_cast<float>(last_column - first_column);
  for (int row = 0; row < image_.Height; ++row) {
    // The pixels of a row lie on a line, equally far apart.
    const float middle = static_cast<float>(row) + 0.5f;
    const PointF start = sampler_.GetExactPoint(ToBox(static_cast<float>(first_column), middle));
    const PointF end = sampler_.GetExactPoint(ToBox(static_cast<float>(last_column), middle));
    const Vector2 step{(end.X - start.X) / count, (end.Y - start.Y) / count};
    Vector2 place{start.X + 0.5, start.Y + 0.5};
    uint8_t* pixels = image_.Row(row);
    for (int column = first_column; column < last_column; ++column) {
      pixels[column] = static_cast<uint8_t>(SampleGray(picture, place) + 0.5f);
      place += step;
    }
  }
}

int StraightBars::GetShiftReach() const {
  constexpr int kFarthest = 12 * kPerPixel;
  return std::min(kFarthest, (LastColumn() - FirstColumn()) / 8);
}

void StraightBars::MeasureSkew() {
  constexpr int kFewestRows = 9;
  if (image_.Height < kFewestRows) return;
  const int middle = (FirstColumn() + LastColumn()) / 2;
  const float left = FindShift(FirstColumn(), middle);
  const float right = FindShift(middle, LastColumn());
  // From the middle of the first third to that of the last.
  const float rows = static_cast<float>(image_.Height - image_.Height / 3) * row_height_;
  const float half_width = static_cast<float>(LastColumn() - FirstColumn()) / 2 / kPerPixel;
  skew_ = (left + right) / 2 / kPerPixel / rows;
  fan_ = (right - left) / kPerPixel / rows / half_width;
}

float StraightBars::FindShift(int first_column, int last_column) const {
  const int reach = GetShiftReach();
  if (reach < 2) return 0;
  const int third = image_.Height / 3;
  std::vector<float> upper(image_.Width);
  std::vector<float> lower(image_.Width);
  for (int row = 0; row < third; ++row) {
    const uint8_t* upper_row = image_.Row(row);
    const uint8_t* lower_row = image_.Row(image_.Height - 1 - row);
    for (int x = first_column - reach; x < last_column + reach; ++x) {
      upper[x] += upper_row[x];
      lower[x] += lower_row[x];
    }
  }
  std::vector<float> differences;
  for (int shift = -reach; shift <= reach; ++shift) {
    float sum = 0;
    for (int x = first_column; x < last_column; ++x) {
      sum += (lower[x + shift] - upper[x]) * (lower[x + shift] - upper[x]);
    }
    differences.push_back(sum);
  }
  const int best = static_cast<int>(std::min_element(differences.begin(), differences.end()) - differences.begin());
  if (best == 0 || best == 2 * reach) return 0;
  // The lowest point of a parabola through the three.
  const float before = differences[best - 1] - differences[best];
  const float behind = differences[best + 1] - differences[best];
  return static_cast<float>(best - reach) + (before + behind > 0 ? (before - behind) / (before + behind) / 2 : 0);
}

OrientedBox StraightBars::GetBox() const {
  const float half_width = static_cast<float>(LastColumn() - FirstColumn()) / 2;
  const float half_height = static_cast<float>(image_.Height) / 2;
  return FitBox({static_cast<float>(FirstColumn()) + half_width, half_height}, half_width, half_height,
                std::numbers::pi / 2);
}

bool StraightBars::AreRowsAlike() const {
  constexpr double kAlike = 0.8;
  const int third = std::max(image_.Height / 3, 1);
  double upper_sum = 0, lower_sum = 0, upper_squares = 0, lower_squares = 0, products = 0;
  const int count = LastColumn() - FirstColumn();
  for (int x = FirstColumn(); x < LastColumn(); ++x) {
    double upper = 0, lower = 0;
    for (int row = 0; row < third; ++row) {
      upper += image_.Row(row)[x];
      lower += image_.Row(image_.Height - 1 - row)[x];
    }
    upper_sum += upper;
    lower_sum += lower;
    upper_squares += upper * upper;
    lower_squares += lower * lower;
    products += upper * lower;
  }
  const double variances =
      (upper_squares - upper_sum * upper_sum / count) * (lower_squares - lower_sum * lower_sum / count);
  const double covariance = products - upper_sum * lower_sum / count;
  return covariance > 0 && covariance * covariance >= kAlike * kAlike * variances;
}

Quadrilateral StraightBars::GetCorners(float first_column, float last_column) const {
  // The rows leave out a little at either end of the bars.
  const float rest = (slant_.Length / row_height_ - static_cast<float>(image_.Height)) / 2;
  auto get_point = [&](float column, float row) {
    const PointF place = ToBox(column, row);
    return sampler_.GetPoint(place.X, place.Y);
  };
  const float bottom = static_cast<float>(image_.Height) + rest;
  return sampler_.ToCorners(get_point(first_column, -rest), get_point(last_column, -rest),
                            get_point(first_column, bottom), get_point(last_column, bottom));
}

PointF StraightBars::ToBox(float column, float row) const {
  const float from_middle = (row - static_cast<float>(image_.Height) / 2) * row_height_;
  const float straight = column / kPerPixel - static_cast<float>(margin_);
  const float center = static_cast<float>(sampler_.Width()) / 2;
  const float x = straight + from_middle * (skew_ + fan_ * (straight - center));
  return {x, middle_.Y + slant_.Lean * (straight - middle_.X) + from_middle};
}

}  // namespace tavix
