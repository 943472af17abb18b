#pragma once

#include <span>
#include <vector>

#include "base/point.h"
#include "base/rectangle.h"
#include "canvas/path.h"
#include "graphics/elliptic_arc.h"

namespace tavix {

// The outline of shapes, clips and regions: figures of lines and curves, each open or closed. New paths fill by the
// even-odd rule.
//
// What is added goes on where the path ends, joined by a straight line if need be. It begins a figure of its own after
// StartFigure or CloseFigure.
class DrawingPath : public canvas::Path {
 public:
  struct Polygon {
    std::vector<PointF> Points;
    bool IsClosed = false;
  };

  DrawingPath() { SetFillType(canvas::FillType::EvenOdd); }
  static DrawingPath FromLine(PointF from, PointF to);
  // One closed figure.
  static DrawingPath FromRectangle(const RectangleF& rectangle);

  void AddLines(std::span<const PointF> points);
  // A start point, then two control points and an end for each curve. What is left over at the end is ignored.
  void AddBeziers(std::span<const PointF> points);
  void AddArc(const EllipticArc& arc);
  // Always a closed figure of its own.
  void AddRectangle(const RectangleF& rectangle);

  void StartFigure() { goes_on_ = false; }
  void CloseFigure();
  void CloseAllFigures();

  bool IsEmpty() const { return Verbs().empty(); }
  // Where the figure that is being drawn ends. Only to be asked when the path is not empty.
  PointF LastPoint() const { return Points().back(); }
  // Each figure with its curves cut into 32 chords. Figures without a line are left out.
  std::vector<Polygon> ToPolygons() const;
  // The box of the outline itself, without control points; zeros for an empty path.
  RectangleF GetExactBounds() const;

 private:
  void GoOnTo(PointF point);

  bool goes_on_ = false;
};

}  // namespace tavix
