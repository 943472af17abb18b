#include "metafile/scene/pen_decorations.h"

#include <gtest/gtest.h>

#include <memory>

#include "canvas/region.h"

namespace tavix {
namespace {

void ExpectPoints(const DrawingPath& path, const std::vector<PointF>& expected) {
  ASSERT_EQ(path.Points().size(), expected.size());
  for (size_t i = 0; i < expected.size(); ++i) {
    EXPECT_NEAR(path.Points()[i].X, expected[i].X, 0.001) << i;
    EXPECT_NEAR(path.Points()[i].Y, expected[i].Y, 0.001) << i;
  }
}

DrawingPath Lines(const std::vector<PointF>& points) {
  DrawingPath path;
  path.AddLines(points);
  return path;
}

DrawingPen ArrowPen(float width) {
  DrawingPen pen(DrawingColor::Black, width);
  pen.EndCap = LineCap::ArrowAnchor;
  pen.AnchorWidth = width;
  return pen;
}

TEST(PenDecorations, ArrowsSitOnTheEndOfLines) {
  EXPECT_FALSE(HasDecorations(DrawingPen(DrawingColor::Black, 1)));
  const DrawingPen pen = ArrowPen(1);
  ASSERT_TRUE(HasDecorations(pen));
  const std::vector<PathElement> elements = DecorateLine(DrawingPath::FromLine({0, 0}, {100, 0}), pen);
  ASSERT_EQ(elements.size(), 2u);
  ExpectPoints(elements[0].Path, {{0, 0}, {99.025f, 0}});
  EXPECT_FALSE(HasDecorations(*elements[0].Pen));
  ExpectPoints(elements[1].Path, {{96.1f, -1.95f}, {100, 0}, {96.1f, 1.95f}});
  EXPECT_EQ(elements[1].Brush, pen.Brush);
  EXPECT_EQ(elements[1].Pen, nullptr);
}

TEST(PenDecorations, ArrowsComeInThreeShapesAndNineSizes) {
  using enum ArrowShape;
  using enum AnchorSize;
  struct Case {
    AnchorForm Form;
    float Tip;  // all in front of the end of the line, which is 2 wide
    float Back;
    float HalfWidth;
    float Inset;
  };
  for (const Case& c : {
           Case{{Triangle, Small, Large}, 0, 10.08f, 1.95f, 5.04f},
           {{Notched, Medium, Small}, 0, 3.9f, 3, 1.95f},
           {{Notched, Large, Medium}, 0, 6, 5.04f, 3},
           {{Open, Small, Small}, 0, 6.900f, 3.477f, 1.95f},
           {{Open, Small, Medium}, -0.6f, 9.053f, 3.477f, 2.86f},
           {{Open, Small, Large}, 1.2f, 14.786f, 3.477f, 4.89f},
           {{Open, Medium, Small}, 0.66f, 6.773f, 4.539f, 1.742f},
           {{Open, Medium, Medium}, 0, 8.866f, 4.433f, 2.6f},
           {{Open, Medium, Large}, -0.8f, 11.999f, 4.539f, 3.9f},
           {{Open, Large, Small}, 0.66f, 6.773f, 5.955f, 1.69f},
           {{Open, Large, Medium}, 0.4f, 9.030f, 5.955f, 2.522f},
           {{Open, Large, Large}, 0, 12.012f, 5.955f, 3.64f},
       }) {
    DrawingPen pen = ArrowPen(2);
    pen.EndAnchor = c.Form;
    const std::vector<PathElement> elements = DecorateLine(DrawingPath::FromLine({0, 0}, {100, 0}), pen);
    ASSERT_EQ(elements.size(), 2u);
    ExpectPoints(elements[0].Path, {{0, 0}, {100 - c.Inset, 0}});
    const RectangleF arrow = elements[1].Path.GetExactBounds();
    EXPECT_NEAR(arrow.Right(), 100 - c.Tip, 0.002) << c.Tip << " " << c.Back;
    EXPECT_NEAR(arrow.X, 100 - c.Back, 0.002) << c.Tip << " " << c.Back;
    EXPECT_NEAR(arrow.Y, -c.HalfWidth, 0.002) << c.Tip << " " << c.Back;
    EXPECT_NEAR(arrow.Bottom(), c.HalfWidth, 0.002) << c.Tip << " " << c.Back;

    // The corners of the line are hidden in the arrow.
    DrawingMatrix hundredths;
    hundredths.Scale(100, 100);
    const int corner_x = static_cast<int>(100 * (100 - c.Inset)) + 1;
    const canvas::Region corner(elements[1].Path, {corner_x, 95, 1, 1}, hundredths);
    EXPECT_EQ(corner.Rectangles().size(), 1u) << c.Tip << " " << c.Back;
  }
}

TEST(PenDecorations, OnlyTheEndsOfFiguresAreShortened) {
  DrawingPen pen = ArrowPen(4);
  pen.StartCap = LineCap::ArrowAnchor;
  const float inset = 4 * 1.5f * 0.65f;
  DrawingPath path = Lines({{0, 0}, {0, 50}, {50, 50}});
  const PointF curve[] = {{50, 50}, {60, 50}, {70, 40}, {70, 30}};
  path.AddBeziers(curve);
  path.AddRectangle({100, 0, 20, 20});
  const std::vector<PathElement> elements = DecorateLine(path, pen);
  ASSERT_EQ(elements.size(), 3u);
  ExpectPoints(
      elements[0].Path,
      {{100, 0}, {120, 0}, {120, 20}, {100, 20}, {0, inset}, {0, 50}, {50, 50}, {60, 50}, {70, 40}, {70, 30 + inset}});
}

TEST(PenDecorations, TinyStepsLeadNowhere) {
  DrawingPen pen = ArrowPen(1);
  auto tip_of = [&](const std::vector<PointF>& points) {
    const std::vector<PathElement> elements = DecorateLine(Lines(points), pen);
    return elements.size() == 2 ? elements[1].Path.Points()[1] : PointF{-1, -1};
  };
  EXPECT_EQ(tip_of({{10, 0}, {0.5f, 0}, {0, 0}}), (PointF{0.5f, 0}));
  EXPECT_EQ(tip_of({{0.5f, 0}, {0, 0}}), (PointF{0, 0}));
  EXPECT_EQ(tip_of({{3, 3}, {3, 3}}), (PointF{-1, -1}));  // no line, no arrow
}

TEST(PenDecorations, CustomCapsComeWithThePen) {
  auto cap = std::make_shared<CustomLineCap>();
  cap->Outline = Lines({{-1, -2}, {0, 0}, {1, -2}});
  cap->Scale = 0.5f;
  cap->BaseInset = 2;
  DrawingPen pen(DrawingColor::Black, 6);
  pen.AnchorWidth = 6;
  pen.EndCap = LineCap::Custom;
  EXPECT_EQ(DecorateLine(DrawingPath::FromLine({0, 0}, {0, 100}), pen).size(), 1u);  // without one

  pen.CustomEndCap = cap;
  std::vector<PathElement> elements = DecorateLine(DrawingPath::FromLine({0, 0}, {0, 100}), pen);
  ASSERT_EQ(elements.size(), 2u);
  ExpectPoints(elements[0].Path, {{0, 0}, {0, 88}});
  ExpectPoints(elements[1].Path, {{-3, 94}, {0, 100}, {3, 94}});
  EXPECT_EQ(elements[1].Pen->Width, 3);
  EXPECT_EQ(elements[1].Brush, nullptr);
}

TEST(PenDecorations, CompoundPensDrawParallels) {
  DrawingPen pen(DrawingColor::Black, 10);
  pen.CompoundArray = {0, 0.2f, 0.6f, 1};
  const std::vector<PathElement> elements = DecorateLine(Lines({{0, 0}, {50, 0}, {50, 50}}), pen);
  ASSERT_EQ(elements.size(), 2u);
  EXPECT_FLOAT_EQ(elements[0].Pen->Width, 2);
  ExpectPoints(elements[0].Path, {{0, -4}, {54, -4}, {54, 50}});
  EXPECT_FLOAT_EQ(elements[1].Pen->Width, 4);
  ExpectPoints(elements[1].Path, {{0, 3}, {47, 3}, {47, 50}});

  // Closed figures stay closed, and sharp turns end somewhere.
  const std::vector<PathElement> square = DecorateLine(DrawingPath::FromRectangle({0, 0, 20, 20}), pen);
  ExpectPoints(square[0].Path, {{-4, -4}, {24, -4}, {24, 24}, {-4, 24}});
  EXPECT_EQ(square[0].Path.Verbs().back(), canvas::Path::Verb::Close);
  const std::vector<PathElement> turned = DecorateLine(Lines({{0, 0}, {50, 0}, {0, 0.1f}}), pen);
  for (PointF point : turned[0].Path.Points()) EXPECT_LT(point.X, 51);
}

}  // namespace
}  // namespace tavix
