#pragma once

#include <cstdint>

namespace tavix {

struct Point {
  int32_t X = 0;
  int32_t Y = 0;

  friend bool operator==(const Point&, const Point&) = default;
};

struct PointF {
  float X = 0;
  float Y = 0;

  friend bool operator==(const PointF&, const PointF&) = default;
};

}  // namespace tavix
