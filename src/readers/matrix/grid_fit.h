#pragma once

#include <algorithm>
#include <cmath>

#include "imaging/gray_sampler.h"

namespace tavix {

// How well a grid of modules fits the picture: grays should change between modules and not inside of them. Paper beside
// the symbol adds nothing, and blur leaves the maximum where it is.
//
// `place_of(x, y)` tells where a place of the symbol lies, in modules from its top left corner. The modules of the
// columns and rows from `first` to `end` - 1 count, in large symbols not all of them: each `step` one.
template <typename PlaceOf>
double MeasureGridFit(const GrayImage& image, Point first, Point end, PlaceOf place_of, int step = 2) {
  auto measure_line = [](int first_module, int end_module, auto gray_at) {
    double fit = 0;
    float before = gray_at(first_module - 0.25);
    for (int i = first_module; i < end_module; ++i) {
      const float begin = gray_at(i + 0.25);
      const float finish = gray_at(i + 0.75);
      fit += (begin - before) * (begin - before) - (finish - begin) * (finish - begin);
      before = finish;
    }
    return fit;
  };
  double fit = 0;
  for (int row = first.Y; row < end.Y; row += step) {
    fit += measure_line(first.X, end.X, [&](double x) { return SampleGray(image, place_of(x, row + 0.5)); });
  }
  for (int column = first.X; column < end.X; column += step) {
    fit += measure_line(first.Y, end.Y, [&](double y) { return SampleGray(image, place_of(column + 0.5, y)); });
  }
  return fit;
}

// The same for a square.
template <typename PlaceOf>
double MeasureGridFit(const GrayImage& image, int first, int end, PlaceOf place_of) {
  return MeasureGridFit(image, Point{first, first}, Point{end, end}, place_of);
}

// Climbs from (0, 0) to where `measure` is largest, in steps that become smaller and smaller; no coordinate exceeds
// `reach`.
template <typename Measure>
Vector2 FindLargest(double first_step, double last_step, double reach, Measure measure) {
  Vector2 place;
  double largest = measure(place);
  for (double step = first_step; step >= last_step; step /= 2) {
    for (bool has_moved = true; has_moved;) {
      has_moved = false;
      for (Vector2 way : {Vector2{step, 0}, Vector2{-step, 0}, Vector2{0, step}, Vector2{0, -step}}) {
        const Vector2 other = place + way;
        if (std::max(std::abs(other.X), std::abs(other.Y)) > reach) continue;
        const double value = measure(other);
        if (!(value > largest)) continue;  // also when it is no number
        largest = value;
        place = other;
        has_moved = true;
      }
    }
  }
  return place;
}

}  // namespace tavix
