#pragma once

#include <cmath>

#include "base/point.h"

namespace tavix {

// A place or a direction in the image, in pixels; pixel (x, y) covers the unit square from there on. Where modules are
// counted instead, a unit is a module and (0, 0) the top left corner of the symbol.
struct Vector2 {
  double X = 0;
  double Y = 0;

  friend Vector2 operator+(Vector2 a, Vector2 b) { return {a.X + b.X, a.Y + b.Y}; }
  friend Vector2 operator-(Vector2 a, Vector2 b) { return {a.X - b.X, a.Y - b.Y}; }
  friend Vector2 operator-(Vector2 a) { return {-a.X, -a.Y}; }
  friend Vector2 operator*(double factor, Vector2 a) { return {factor * a.X, factor * a.Y}; }
  friend Vector2& operator+=(Vector2& a, Vector2 b) { return a = a + b; }
};

inline double Dot(Vector2 a, Vector2 b) { return a.X * b.X + a.Y * b.Y; }
// Positive when b lies clockwise of a, as seen on the screen.
inline double Cross(Vector2 a, Vector2 b) { return a.X * b.Y - a.Y * b.X; }
inline double Length(Vector2 a) { return std::sqrt(Dot(a, a)); }
inline PointF ToPointF(Vector2 a) { return {static_cast<float>(a.X), static_cast<float>(a.Y)}; }

}  // namespace tavix
