#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>
#include <span>

#include "imaging/geometry.h"
#include "imaging/gray_image.h"
#include "imaging/point_bounds.h"
#include "imaging/quadrilateral.h"

namespace tavix {

// Whether bars at this angle run down rather than across.
inline bool IsSteepAngle(double angle) { return std::abs(angle) > std::numbers::pi / 4; }

// A rectangle around a bar, a group of parallel bars or a barcode, turned like the bars. Sides and corners are named as
// they lie in the picture: the bars run down a steep box and across any other.
struct OrientedBox {
  Line Top;
  Line Bottom;
  Line Left;
  Line Right;
  double Angle = 0;   // of the bars, in radians
  double Length = 0;  // along the bars
  double Width = 0;   // across them
  Quadrilateral Corners;

  bool IsSteep() const { return IsSteepAngle(Angle); }

  // Corners, length and width from the sides.
  void Measure();
};

// Where an upper or lower side meets the left edge of the picture, and a left or right side the upper edge. Parallel
// sides are told apart by it.
inline double GetLeftEdgeY(const Line& level_side) { return level_side.Intercept; }
inline double GetTopEdgeX(const Line& upright_side) { return -upright_side.Intercept / upright_side.Slope; }

// Draws the sides of boxes at one angle.
class BoxSides {
 public:
  explicit BoxSides(double angle);

  double Angle() const { return angle_; }
  // The upper or lower, and the left or right side through a point.
  Line Level(Point point) const { return Through(level_, point); }
  Line Upright(Point point) const { return Through(upright_, point); }

  // Puts a box around outermost points.
  void Fit(const PointBounds& extremes, OrientedBox& box) const;

 private:
  static Line Through(Line line, Point point) {
    line.Intercept = point.Y - point.X * line.Slope;
    return line;
  }

  double angle_;
  Line level_;
  Line upright_;
};

// The box at an angle around some points.
OrientedBox FitBox(std::span<const Point> points, double angle);
// The one that reaches so far from its center, across the bars and along them.
OrientedBox FitBox(PointF center, float half_width, float half_length, double angle);

// Reads a box out of an image as if it stood upright: columns run across the bars, rows along them.
class BoxSampler {
 public:
  // Keeps a reference to the image.
  BoxSampler(const OrientedBox& box, const GrayImage& image);

  int Width() const { return width_; }
  int Height() const { return height_; }

  // The pixels of a row from a column on, either of which may lie beyond the box; 255 outside the image.
  void ReadRow(int row, int first_column, int count, uint8_t* pixels) const;

  // The corners of the part between two columns and two rows.
  Quadrilateral GetCorners(float first_column, float last_column, int first_row, int last_row) const;
  // Where a column and a row lie in the image.
  Point GetPoint(float column, float row) const;
  PointF GetExactPoint(PointF place) const;
  // The column and the row of a point in the image.
  PointF ToBox(PointF point) const;
  // Four such points, named as they lie in the image.
  Quadrilateral ToCorners(Point first_top, Point last_top, Point first_bottom, Point last_bottom) const;

 private:
  const GrayImage& image_;
  double angle_;
  Point origin_;
  PointF column_step_;
  PointF row_step_;
  int width_;
  int height_;
};

// A box cut out of an image, with one more column behind the last one. Of a high box only some of the rows, which are
// enough to read bars.
GrayImage CropBox(const OrientedBox& box, const GrayImage& image);

}  // namespace tavix
