#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/point.h"
#include "base/size.h"

namespace tavix {

// Sums and differences of coordinates: whole numbers wrap like the machine's, without being undefined.
inline int32_t WrappingAdd(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
inline int32_t WrappingSubtract(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}
inline float WrappingAdd(float a, float b) { return a + b; }
inline float WrappingSubtract(float a, float b) { return a - b; }

// Covers the points from (X, Y) up to, but not including, (Right, Bottom). Sides may be negative.
template <class Number, class PointKind, class SizeKind>
struct BasicRectangle {
  Number X = 0;
  Number Y = 0;
  Number Width = 0;
  Number Height = 0;

  static BasicRectangle FromEdges(Number left, Number top, Number right, Number bottom) {
    return {left, top, WrappingSubtract(right, left), WrappingSubtract(bottom, top)};
  }

  Number Right() const { return WrappingAdd(X, Width); }
  Number Bottom() const { return WrappingAdd(Y, Height); }
  PointKind Location() const { return {X, Y}; }
  SizeKind Size() const { return {Width, Height}; }

  bool Contains(const PointKind& point) const {
    return X <= point.X && point.X < Right() && Y <= point.Y && point.Y < Bottom();
  }
  bool Contains(const BasicRectangle& other) const {
    return X <= other.X && other.Right() <= Right() && Y <= other.Y && other.Bottom() <= Bottom();
  }
  // Rectangles that only touch do not intersect.
  bool IntersectsWith(const BasicRectangle& other) const {
    return other.X < Right() && X < other.Right() && other.Y < Bottom() && Y < other.Bottom();
  }

  friend bool operator==(const BasicRectangle&, const BasicRectangle&) = default;
};

using Rectangle = BasicRectangle<int32_t, Point, Size>;
using RectangleF = BasicRectangle<float, PointF, SizeF>;

// Rectangles that touch along an edge share a rectangle without area there; others that do not meet, the zero one.
template <class Number, class PointKind, class SizeKind>
BasicRectangle<Number, PointKind, SizeKind> Intersect(const BasicRectangle<Number, PointKind, SizeKind>& a,
                                                      const BasicRectangle<Number, PointKind, SizeKind>& b) {
  Number left = std::max(a.X, b.X), right = std::min(a.Right(), b.Right());
  Number top = std::max(a.Y, b.Y), bottom = std::min(a.Bottom(), b.Bottom());
  // No number: no rectangle. std::max and std::min would pass over it.
  bool numbers = a.X == a.X && b.X == b.X && a.Right() == a.Right() && b.Right() == b.Right() && a.Y == a.Y &&
                 b.Y == b.Y && a.Bottom() == a.Bottom() && b.Bottom() == b.Bottom();
  if (!numbers || right < left || bottom < top) return {};
  return BasicRectangle<Number, PointKind, SizeKind>::FromEdges(left, top, right, bottom);
}

// The smallest rectangle that holds both; an empty one counts like any other.
template <class Number, class PointKind, class SizeKind>
BasicRectangle<Number, PointKind, SizeKind> Union(const BasicRectangle<Number, PointKind, SizeKind>& a,
                                                  const BasicRectangle<Number, PointKind, SizeKind>& b) {
  // A sum with no number is no number either, which std::min and std::max alone would pass over.
  auto smaller = [](Number x, Number y) { return x == x && y == y ? std::min(x, y) : static_cast<Number>(x + y); };
  auto larger = [](Number x, Number y) { return x == x && y == y ? std::max(x, y) : static_cast<Number>(x + y); };
  return BasicRectangle<Number, PointKind, SizeKind>::FromEdges(
      smaller(a.X, b.X), smaller(a.Y, b.Y), larger(a.Right(), b.Right()), larger(a.Bottom(), b.Bottom()));
}

}  // namespace tavix
