#include "metafile/scene/pen_decorations.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <memory>
#include <numbers>
#include <span>
#include <utility>

#include "canvas/geometry_helpers.h"

namespace tavix {

namespace {

// How large anchors are beside the pen, by their AnchorSize.
constexpr float kAnchorScales[] = {0.65f, 1, 1.68f};

float ScaleOf(AnchorSize size) { return kAnchorScales[static_cast<int>(size)]; }

// An arrow of two strokes is as thick as the line, whatever its size. All lengths are in widths of the line.
struct OpenArrowForm {
  PointF Reach;  // of the strokes, beside those of an arrow of medium size
  float Offset;  // of the tip from the end of the line, backwards
  float Notch;   // from the tip to where the strokes meet on the inner side
  float Inset;   // by how much the line is shortened: it ends between the strokes, where they hide its corners
};

// By width, then by length.
constexpr OpenArrowForm kOpenArrows[3][3] = {
    {{{0.7f, 0.75f}, 0, 1.2f, 0.975f}, {{0.7f, 1.1f}, -0.3f, 3, 1.43f}, {{0.7f, 1.6f}, 0.6f, 4, 2.445f}},
    {{{1, 0.65f}, 0.33f, 1.2f, 0.871f}, {{0.97f, 1}, 0, 2, 1.3f}, {{1, 1.5f}, -0.4f, 2.8f, 1.95f}},
    {{{1.4f, 0.65f}, 0.33f, 1.2f, 0.845f}, {{1.4f, 0.97f}, 0.2f, 1.6f, 1.261f}, {{1.4f, 1.4f}, 0, 2, 1.82f}},
};

const OpenArrowForm& OpenArrowOf(const AnchorForm& form) {
  return kOpenArrows[static_cast<int>(form.Width)][static_cast<int>(form.Length)];
}

bool IsAnchor(LineCap cap) {
  switch (cap) {
    case LineCap::SquareAnchor:
    case LineCap::RoundAnchor:
    case LineCap::DiamondAnchor:
    case LineCap::ArrowAnchor:
    case LineCap::Custom:
      return true;
    default:
      return false;
  }
}

// One end of the lines that a pen draws.
struct Ending {
  LineCap Cap;
  const CustomLineCap* Custom;
  AnchorForm Form;

  bool IsOpenArrow() const { return Cap == LineCap::ArrowAnchor && Form.Arrow == ArrowShape::Open; }
};

// Lines that follow one another, or one curve.
struct Segment {
  std::vector<PointF> Points;
  bool IsCurve = false;
};

using Figure = std::vector<Segment>;

void Reverse(Figure& figure) {
  std::ranges::reverse(figure);
  for (Segment& segment : figure) std::ranges::reverse(segment.Points);
}

struct Figures {
  std::vector<Figure> Open;
  DrawingPath Closed;
};

Figures SplitFigures(const DrawingPath& path) {
  using Verb = canvas::Path::Verb;
  Figures figures;
  const PointF* point = path.Points().data();
  const std::vector<Verb>& verbs = path.Verbs();
  for (auto verb = verbs.begin(); verb != verbs.end();) {
    // A figure goes on up to the next move.
    const auto end = std::find(verb + 1, verbs.end(), Verb::Move);
    const bool is_closed = *(end - 1) == Verb::Close;
    Figure figure;
    for (; verb != end; point += canvas::Path::PointCount(*verb), ++verb) {
      if (is_closed) {
        figures.Closed.Append(*verb, point);
      } else if (*verb == Verb::Cubic) {
        figure.push_back({{point[-1], point[0], point[1], point[2]}, true});
      } else if (*verb == Verb::Line) {
        if (figure.empty() || figure.back().IsCurve) figure.push_back({{point[-1]}, false});
        figure.back().Points.push_back(*point);
      }
    }
    if (!figure.empty()) figures.Open.push_back(std::move(figure));
  }
  return figures;
}

void AppendTo(DrawingPath& path, const Figure& figure) {
  path.StartFigure();
  for (const Segment& segment : figure)
    segment.IsCurve ? path.AddBeziers(segment.Points) : path.AddLines(segment.Points);
}

PointF Minus(PointF a, PointF b) { return {a.X - b.X, a.Y - b.Y}; }
double LengthOf(PointF vector) { return std::hypot(vector.X, vector.Y); }

// The point at a distance from one point toward another.
PointF Toward(PointF from, PointF to, float distance) {
  const PointF way = Minus(to, from);
  const auto share = static_cast<float>(distance / LengthOf(way));
  return {from.X + way.X * share, from.Y + way.Y * share};
}

// The point on which the cap of a line sits: lines often begin with tiny steps that lead anywhere. -1 when there is
// none.
int FindTip(const std::vector<PointF>& points) {
  constexpr double kTinyStep = 0.7;
  const int last = static_cast<int>(points.size()) - 1;
  for (int i = 0; i < last; ++i) {
    const double step = LengthOf(Minus(points[i + 1], points[i]));
    if (step >= kTinyStep || (i + 1 == last && step > 0)) return i;
  }
  return -1;
}

// Where the first segment of a figure begins, and from where the line comes there.
struct Tip {
  PointF Point;
  PointF Previous;
};

Tip TipOf(const Segment& segment) {
  const std::vector<PointF>& points = segment.Points;
  if (!segment.IsCurve) {
    const int tip = FindTip(points);
    return tip < 0 ? Tip{points[0], points[0]} : Tip{points[tip], points[tip + 1]};
  }
  // Connectors often leave sideways only to turn at once: the cap then follows the line as one sees it.
  const PointF chord = Minus(points[3], points[0]);
  const bool is_upright = std::abs(chord.X) < 0.001f || std::abs(chord.Y / chord.X) > 30;
  const auto next = std::ranges::find_if(points, [&](PointF point) { return point != points[0]; });
  if (next == points.end()) return {points[0], points[0]};
  if (next->Y != points[0].Y || !is_upright) return {points[0], *next};
  return {points[0], CubicBezier{points[0], points[1], points[2], points[3]}.PointAt(0.075)};
}

// Drops first segments that are smaller than the pen is wide, if there is a larger one to put a cap on.
void DropHook(Figure& figure, float pen_width) {
  const auto large = std::ranges::find_if(figure, [pen_width](const Segment& segment) {
    const RectangleF bounds = GeometryHelpers::GetBounds(segment.Points);
    return bounds.Width >= pen_width || bounds.Height >= pen_width;
  });
  if (large != figure.end()) figure.erase(figure.begin(), large);
}

// Takes a piece off the beginning, or adds one to a line when `distance` is negative.
void Shorten(Segment& segment, float distance) {
  std::vector<PointF>& points = segment.Points;
  if (segment.IsCurve) {
    if (distance > 0 && points[0] != points[1]) points[0] = Toward(points[0], points[1], distance);
    return;
  }
  const int tip = FindTip(points);
  if (tip < 0 || distance == 0) return;
  const PointF start = points[tip];
  const PointF way = Minus(points[tip + 1], start);
  const PointF new_start = Toward(start, points[tip + 1], distance);
  // All that lies before the new start goes with the tip.
  auto is_behind = [&](PointF point) {
    const PointF from_start = Minus(point, new_start);
    return from_start.X * way.X + from_start.Y * way.Y > 0;
  };
  const auto first_kept = std::find_if(points.begin() + tip + 1, points.end() - 1, is_behind);
  points.erase(points.begin(), first_kept);
  points.insert(points.begin(), new_start);
}

// How much shorter the line is, in its own unit.
float GetInset(const Ending& ending, float width) {
  if (ending.IsOpenArrow()) return width * OpenArrowOf(ending.Form).Inset;
  if (ending.Cap == LineCap::ArrowAnchor) return width * 1.5f * ScaleOf(ending.Form.Length);
  return ending.Custom ? ending.Custom->BaseInset * width : 0;
}

// Its tip at (0, 0), the line coming from below.
DrawingPath AnchorOutline(LineCap cap, ArrowShape arrow) {
  DrawingPath outline;
  if (cap == LineCap::RoundAnchor) {
    outline.AddArc({{-1.5f, -1.5f, 3, 3}});
  } else if (cap == LineCap::ArrowAnchor) {
    constexpr PointF kArrow[] = {{-1.5f, 3}, {0, 0}, {1.5f, 3}, {0, 1.8f}};
    outline.AddLines(std::span(kArrow).first(arrow == ArrowShape::Notched ? 4 : 3));
  } else {
    constexpr PointF kDiamond[] = {{0, -1.5f}, {1.5f, 0}, {0, 1.5f}, {-1.5f, 0}};
    outline.AddLines(kDiamond);
  }
  outline.CloseFigure();
  return outline;
}

// In the unit of the line: two strokes with round ends. They stand 30 degrees off the line before the reach bends them:
// 0.577 is the tangent of that angle, 0.433 and 0.25 are half its cosine and half its sine.
DrawingPath OpenArrowOutline(const AnchorForm& form, float anchor_width) {
  const OpenArrowForm& arrow = OpenArrowOf(form);
  const float thickness = std::max(0.75f, anchor_width);
  const float length = 3.5f * std::max(2.0f, anchor_width);
  const float x = arrow.Reach.X * (0.577f * length - 0.25f * thickness);
  const float y = arrow.Reach.Y * (length + 0.433f * thickness);
  const float tip = arrow.Offset * thickness;
  const PointF outer[] = {{0, tip}};
  const PointF inner[] = {{0, tip + arrow.Notch * thickness}};
  auto end_at = [&](float center) {
    return RectangleF{center - thickness / 2, tip + y - thickness / 2, thickness, thickness};
  };
  DrawingPath outline;
  outline.AddLines(outer);
  outline.AddArc({end_at(x), 330, 180});
  outline.AddLines(inner);
  outline.AddArc({end_at(-x), 30, 180});
  outline.CloseFigure();
  return outline;
}

PathElement MakeCap(const Ending& ending, const Tip& tip, const DrawingPen& pen) {
  // Up is 0, to the right 90.
  const PointF way = Minus(tip.Point, tip.Previous);
  const double degrees = std::atan2(way.X, -way.Y) * 180 / std::numbers::pi;
  auto place = [&](DrawingPath outline, float scale_x, float scale_y, double turn) {
    DrawingMatrix placement;
    placement.Scale(scale_x, scale_y);
    placement.Rotate(static_cast<float>(turn), MatrixOrder::Append);
    placement.Translate(tip.Point.X, tip.Point.Y, MatrixOrder::Append);
    outline.Transform(placement);
    return outline;
  };
  if (ending.IsOpenArrow()) return {place(OpenArrowOutline(ending.Form, pen.AnchorWidth), 1, 1, degrees), pen.Brush};
  if (!ending.Custom) {
    const float size = std::max(2.0f, pen.AnchorWidth);
    return {place(AnchorOutline(ending.Cap, ending.Form.Arrow), size * ScaleOf(ending.Form.Width),
                  size * ScaleOf(ending.Form.Length), degrees),
            pen.Brush};
  }
  const float scale = pen.AnchorWidth * ending.Custom->Scale;
  DrawingPath outline = place(ending.Custom->Outline, scale, scale, degrees + 180);
  if (ending.Custom->IsFilled) return {std::move(outline), pen.Brush};
  auto thinner = std::make_shared<DrawingPen>(pen);
  thinner->Width *= ending.Custom->Scale;
  return {std::move(outline), nullptr, std::move(thinner)};
}

// The path moved sideways by a distance, to the right as one goes along it.
DrawingPath MakeParallel(const DrawingPath& path, float distance) {
  DrawingPath parallel;
  for (DrawingPath::Polygon& polygon : path.ToPolygons()) {
    std::vector<PointF>& points = polygon.Points;
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (polygon.IsClosed && points.front() == points.back()) points.pop_back();
    if (points.size() < 2) continue;

    const size_t count = points.size();
    auto normal_behind = [&](size_t i) {
      const PointF way = Minus(points[(i + 1) % count], points[i % count]);
      const auto length = static_cast<float>(LengthOf(way));
      return PointF{-way.Y / length, way.X / length};
    };
    std::vector<PointF> moved;
    for (size_t i = 0; i < count; ++i) {
      const bool has_previous = polygon.IsClosed || i > 0;
      const bool has_next = polygon.IsClosed || i + 1 < count;
      const PointF before = normal_behind(has_previous ? i + count - 1 : i);
      const PointF behind = has_next ? normal_behind(i) : before;
      auto add = [&](PointF normal, float share) {
        moved.push_back({points[i].X + normal.X * distance * share, points[i].Y + normal.Y * distance * share});
      };
      constexpr float kSharpTurn = 0.1f;
      const float turn = 1 + before.X * behind.X + before.Y * behind.Y;  // 2 straight on, 0 back
      if (turn > kSharpTurn) {
        add({before.X + behind.X, before.Y + behind.Y}, 1 / turn);
      } else {
        add(before, 1);
        add(behind, 1);
      }
    }
    parallel.StartFigure();
    parallel.AddLines(moved);
    if (polygon.IsClosed) parallel.CloseFigure();
  }
  return parallel;
}

// Lines beside one another, each with the share of the pen's width that the pairs of its compound array give it.
void AddCompoundLines(const DrawingPath& path, DrawingPen pen, std::vector<PathElement>& elements) {
  const std::vector<float> shares = std::exchange(pen.CompoundArray, {});
  for (size_t i = 0; i + 1 < shares.size(); i += 2) {
    const float start = shares[i];
    const float end = shares[i + 1];
    auto thinner = std::make_shared<DrawingPen>(pen);
    thinner->Width = pen.Width * (end - start);
    elements.emplace_back(MakeParallel(path, pen.Width * ((start + end) / 2 - 0.5f)), nullptr, std::move(thinner));
  }
}

}  // namespace

bool HasDecorations(const DrawingPen& pen) {
  return IsAnchor(pen.StartCap) || IsAnchor(pen.EndCap) || pen.CompoundArray.size() >= 2;
}

std::vector<PathElement> DecorateLine(const DrawingPath& path, const DrawingPen& pen) {
  const Ending endings[] = {{pen.StartCap, pen.CustomStartCap.get(), pen.StartAnchor},
                            {pen.EndCap, pen.CustomEndCap.get(), pen.EndAnchor}};
  DrawingPen plain_pen = pen;
  plain_pen.StartCap = IsAnchor(pen.StartCap) ? LineCap::Flat : pen.StartCap;
  plain_pen.EndCap = IsAnchor(pen.EndCap) ? LineCap::Flat : pen.EndCap;

  Figures figures = SplitFigures(path);
  DrawingPath line = std::move(figures.Closed);
  std::vector<PathElement> caps;
  for (Figure& figure : figures.Open) {
    for (const Ending& ending : endings) {
      const bool has_shape = IsAnchor(ending.Cap) && (ending.Cap != LineCap::Custom || ending.Custom);
      if (has_shape) {
        DropHook(figure, pen.Width);
        const Tip tip = TipOf(figure.front());
        if (tip.Point != tip.Previous) caps.push_back(MakeCap(ending, tip, plain_pen));
        Shorten(figure.front(), GetInset(ending, pen.AnchorWidth));
      }
      Reverse(figure);  // to its other end, and back again
    }
    AppendTo(line, figure);
  }

  std::vector<PathElement> elements;
  if (pen.CompoundArray.size() >= 2) {
    AddCompoundLines(line, plain_pen, elements);
  } else {
    elements.emplace_back(std::move(line), nullptr, std::make_shared<DrawingPen>(plain_pen));
  }
  std::ranges::move(caps, std::back_inserter(elements));
  return elements;
}

}  // namespace tavix
