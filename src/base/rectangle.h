#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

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

inline int64_t GetArea(const Rectangle& rectangle) { return int64_t{rectangle.Width} * rectangle.Height; }

// The smaller and the larger of two coordinates. Unlike std::min and std::max they give no number when one of the two
// is none, and -0 counts as smaller than +0.
template <class Number>
Number SmallerCoordinate(Number a, Number b) {
  if constexpr (std::is_floating_point_v<Number>) {
    if (std::isunordered(a, b)) return a + b;
    if (a == b) return std::signbit(a) ? a : b;
  }
  return std::min(a, b);
}
template <class Number>
Number LargerCoordinate(Number a, Number b) {
  if constexpr (std::is_floating_point_v<Number>) {
    if (std::isunordered(a, b)) return a + b;
    if (a == b) return std::signbit(a) ? b : a;
  }
  return std::max(a, b);
}

// Rectangles that touch along an edge share a rectangle without area there; others that do not meet, the zero one.
template <class Number, class PointKind, class SizeKind>
BasicRectangle<Number, PointKind, SizeKind> Intersect(const BasicRectangle<Number, PointKind, SizeKind>& a,
                                                      const BasicRectangle<Number, PointKind, SizeKind>& b) {
  Number left = LargerCoordinate(a.X, b.X), right = SmallerCoordinate(a.Right(), b.Right());
  Number top = LargerCoordinate(a.Y, b.Y), bottom = SmallerCoordinate(a.Bottom(), b.Bottom());
  // Also false when one of them is no number.
  bool meet = right >= left && bottom >= top;
  return meet ? BasicRectangle<Number, PointKind, SizeKind>::FromEdges(left, top, right, bottom)
              : BasicRectangle<Number, PointKind, SizeKind>();
}

// The smallest rectangle that holds both; an empty one counts like any other.
template <class Number, class PointKind, class SizeKind>
BasicRectangle<Number, PointKind, SizeKind> Union(const BasicRectangle<Number, PointKind, SizeKind>& a,
                                                  const BasicRectangle<Number, PointKind, SizeKind>& b) {
  return BasicRectangle<Number, PointKind, SizeKind>::FromEdges(
      SmallerCoordinate(a.X, b.X), SmallerCoordinate(a.Y, b.Y), LargerCoordinate(a.Right(), b.Right()),
      LargerCoordinate(a.Bottom(), b.Bottom()));
}

}  // namespace tavix
