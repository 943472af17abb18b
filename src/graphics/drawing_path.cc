/*
 * Builds figures out of lines, curves and rectangles, and reads them back as polygons or bounds.
 * The flag goes_on_ tells whether the next piece joins the current figure: GoOnTo sets it, and
 * closing a figure or adding a rectangle clears it. The readers walk the verbs in order and rely
 * on each figure beginning with a Move.
 */
#include "graphics/drawing_path.h"

#include <utility>
#include <vector>

#include "canvas/geometry_helpers.h"

namespace tavix {

DrawingPath DrawingPath::FromLine(PointF from, PointF to) {
  const PointF points[] = {from, to};
  DrawingPath path;
  path.AddLines(points);
  return path;
}

DrawingPath DrawingPath::FromRectangle(const RectangleF& rectangle) {
  DrawingPath path;
  path.AddRectangle(rectangle);
  return path;
}

void DrawingPath::AddLines(std::span<const PointF> points) {
  if (points.empty()) return;
  GoOnTo(points.front());
  for (PointF point : points.subspan(1)) LineTo(point);
}

void DrawingPath::AddBeziers(std::span<const PointF> points) {
  if (points.size() < 4) return;
  GoOnTo(points.front());
  // Each curve needs three more points. Of 6 points, 1 to 3 make a curve, and 4 and 5 are left
  // over.
  for (size_t i = 1; i + 2 < points.size(); i += 3) CubicTo(points[i], points[i + 1], points[i + 2]);
}

void DrawingPath::AddArc(const EllipticArc& arc) { AddBeziers(arc.ToBezierPoints()); }

void DrawingPath::AddRectangle(const RectangleF& rectangle) {
  AddRect(rectangle.X, rectangle.Y, rectangle.Right(), rectangle.Bottom());
  goes_on_ = false;
}

void DrawingPath::CloseFigure() {
  if (goes_on_) Close();
  goes_on_ = false;
}

void DrawingPath::CloseAllFigures() {
  // Rebuilt as a plain path, so the fill type has to be carried over by hand. A figure that is
  // still open gets its Close just before the next Move, the last one after the loop.
  canvas::Path closed;
  closed.SetFillType(FillType());
  bool is_open = false;
  ForEachVerb([&](Verb verb, const PointF* points) {
    if (verb == Verb::Move && is_open) closed.Close();
    is_open = verb != Verb::Close;
    closed.Append(verb, points);
  });
  if (is_open) closed.Close();
  static_cast<canvas::Path&>(*this) = std::move(closed);
  goes_on_ = false;
}

// A point equal to the last one adds nothing, which keeps lines of no length out of the joints.
void DrawingPath::GoOnTo(PointF point) {
  if (!goes_on_) {
    MoveTo(point);
  } else if (point != LastPoint()) {
    LineTo(point);
  }
  goes_on_ = true;
}

std::vector<DrawingPath::Polygon> DrawingPath::ToPolygons() const {
  constexpr int kChords = 32;
  std::vector<Polygon> polygons;
  // A Move that no line or curve follows leaves a single point, as AddLines does when given only
  // one.
  auto drop_lone_point = [&] {
    if (!polygons.empty() && polygons.back().Points.size() < 2) polygons.pop_back();
  };
  ForEachVerb([&](Verb verb, const PointF* points) {
    if (verb == Verb::Close) {
      polygons.back().IsClosed = true;
      return;
    }
    if (verb == Verb::Move) {
      drop_lone_point();
      polygons.emplace_back();
    }
    if (verb == Verb::Cubic) {
      // points[-1] is the end of the verb before, where the curve starts. The loop adds the 31
      // points between; the end follows below like that of a line, which makes 32 chords.
      const CubicBezier curve{points[-1], points[0], points[1], points[2]};
      for (int i = 1; i < kChords; ++i) polygons.back().Points.push_back(curve.PointAt(double(i) / kChords));
    }
    polygons.back().Points.push_back(points[PointCount(verb) - 1]);
  });
  drop_lone_point();
  return polygons;
}

RectangleF DrawingPath::GetExactBounds() const {
  std::vector<PointF> extremes;
  ForEachVerb([&](Verb verb, const PointF* points) {
    // The start of the curve is already in the list, as the end of the verb before.
    if (verb == Verb::Cubic) CubicBezier{points[-1], points[0], points[1], points[2]}.AddExtremes(extremes);
    if (verb != Verb::Close) extremes.push_back(points[PointCount(verb) - 1]);
  });
  return GeometryHelpers::GetBounds(extremes);
}

}  // namespace tavix
