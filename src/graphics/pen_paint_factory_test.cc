#include "graphics/pen_paint_factory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/exception.h"

namespace tavix {
namespace {

using testing::ElementsAreArray;
using Cap = canvas::Paint::Cap;

TEST(PenPaintFactoryTest, CapsCountAsPartOfTheDash) {
  struct Case {
    float Width;
    LineCap DashCap;
    std::vector<float> Pattern;
    std::vector<float> Dashes;
    Cap StrokeCap;
  };
  for (const Case& c :
       {Case{2, LineCap::Flat, {3, 1}, {6, 2}, Cap::Butt}, Case{2, LineCap::Round, {3, 1}, {4, 4}, Cap::Round},
        Case{0.5f, LineCap::Flat, {3, 1}, {3, 1}, Cap::Butt},  // never below one pixel
        Case{2, LineCap::Round, {1, 1}, {0.02f, 4}, Cap::Round},
        Case{2, LineCap::Round, {0.5f, 1}, {0.02f, 4}, Cap::Round},
        Case{2, LineCap::Round, {3}, {}, Cap::Square}}) {  // no pattern: the line's own cap
    DrawingPen pen(DrawingColor::Black, c.Width);
    pen.StartCap = LineCap::Square;
    pen.DashCap = c.DashCap;
    pen.SetDashPattern(c.Pattern);
    const canvas::Paint paint = PenPaintFactory::CreateStrokePaint(pen, 1);
    EXPECT_THAT(paint.Dashes, ElementsAreArray(c.Dashes));
    EXPECT_EQ(paint.StrokeCap, c.StrokeCap);
  }
}

TEST(PenPaintFactoryTest, ThinPensDrawOnePixel) {
  const DrawingPen pen(DrawingColor::Black, 0.5f);
  EXPECT_EQ(PenPaintFactory::CreateStrokePaint(pen, 1).StrokeWidth, 0);
  EXPECT_EQ(PenPaintFactory::CreateStrokePaint(pen, 4).StrokeWidth, 2);
}

TEST(PenPaintFactoryTest, RefusesUnknownStyles) {
  DrawingPen pen(DrawingColor::Black, 1);
  EXPECT_THROW(pen.SetDashStyle(static_cast<DashStyle>(6)), ArgumentException);
  pen.StartCap = static_cast<LineCap>(4);
  EXPECT_THROW(PenPaintFactory::CreateStrokePaint(pen, 1), ArgumentException);
}

}  // namespace
}  // namespace tavix
