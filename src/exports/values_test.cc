// Points, sizes, rectangles and colours through the C functions.
#include <gmock/gmock.h>

#include <cmath>
#include <limits>

#include "exports/call_test_helpers.h"
#include "tavix/color.h"
#include "tavix/point.h"
#include "tavix/rectangle.h"
#include "tavix/size.h"

namespace tavix {
namespace {

using ::testing::StartsWith;

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

std::string PointText(TavixHandle point) { return Take(Point_ToString(point, NoError())); }
std::string PointFText(TavixHandle point) { return Take(PointF_ToString(point, NoError())); }
std::string SizeText(TavixHandle size) { return Take(Size_ToString(size, NoError())); }
std::string RectangleText(TavixHandle rectangle) { return Take(Rectangle_ToString(rectangle, NoError())); }
TavixHandle Rect(int x, int y, int width, int height) { return Rectangle_CreateXYWH(x, y, width, height, NoError()); }

TEST(PointExports, AddWhereOthersReplace) {
  TavixHandle point = Point_CreateXY(3, 4, NoError());
  EXPECT_EQ(PointText(Point_set_X(point, 10, NoError())), "{X=13,Y=4}");
  EXPECT_EQ(PointText(point), "{X=3,Y=4}");
  EXPECT_EQ(PointFText(PointF_set_Y(PointF_CreateXY(1.5f, 2, NoError()), 0.25f, NoError())), "{X=1.5, Y=2.25}");
  EXPECT_EQ(SizeText(Size_set_Width(Size_CreateWH(3, 4, NoError()), 10, NoError())), "{Width=10, Height=4}");
  EXPECT_EQ(RectangleText(Rectangle_set_Width(Rect(1, 2, 3, 4), 7, NoError())), "{X=1,Y=2,Width=7,Height=4}");
}

TEST(PointExports, ConvertWithoutEverFailing) {
  struct Case {
    float x, y;
    const char *ceiling, *round, *truncate;
  };
  for (const Case& c : {Case{2.5f, -2.5f, "{X=3,Y=-2}", "{X=2,Y=-2}", "{X=2,Y=-2}"},
                        Case{-0.5f, 1.25f, "{X=0,Y=2}", "{X=0,Y=1}", "{X=0,Y=1}"},
                        Case{3e9f, kNaN, "{X=-2147483648,Y=-2147483648}", "{X=-2147483648,Y=-2147483648}",
                             "{X=-2147483648,Y=-2147483648}"}}) {
    TavixHandle point = PointF_CreateXY(c.x, c.y, NoError());
    EXPECT_EQ(PointText(Point_Ceiling(point, NoError())), c.ceiling);
    EXPECT_EQ(PointText(Point_Round(point, NoError())), c.round);
    EXPECT_EQ(PointText(Point_Truncate(point, NoError())), c.truncate);
  }
  TavixHandle most = Point_CreateXY(2147483647, 0, NoError());
  EXPECT_EQ(PointText(Point_Add(most, Size_CreateWH(1, 0, NoError()), NoError())), "{X=-2147483648,Y=0}");
  TavixHandle half = PointF_CreateXY(0.5f, 0, NoError());
  EXPECT_EQ(PointF_get_X(PointF_op_Addition(half, Size_CreateWH(16777217, 0, NoError()), NoError()), NoError()),
            16777216.0f);
}

TEST(PointExports, WriteTheShortestNumbers) {
  struct Case {
    float x, y;
    const char* text;
  };
  for (const Case& c : {Case{1e10f, 1e-5f, "{X=1E+10, Y=1E-05}"}, Case{1e8f, 1e-4f, "{X=100000000, Y=0.0001}"},
                        Case{-0.25f, 123.456f, "{X=-0.25, Y=123.456}"}, Case{0, -1.5e20f, "{X=0, Y=-1.5E+20}"},
                        Case{kNaN, -INFINITY, "{X=NaN, Y=-Infinity}"}}) {
    EXPECT_EQ(PointFText(PointF_CreateXY(c.x, c.y, NoError())), c.text);
  }
}

TEST(PointExports, CompareValuesNotHandles) {
  TavixHandle zero = PointF_Create(NoError()), minus_zero = PointF_CreateXY(-0.0f, 0, NoError());
  EXPECT_TRUE(PointF_op_Equality(zero, minus_zero, NoError()));
  EXPECT_EQ(PointF_GetHashCode(zero, NoError()), PointF_GetHashCode(minus_zero, NoError()));
  TavixHandle none = PointF_CreateXY(kNaN, 0, NoError());
  EXPECT_TRUE(PointF_op_Inequality(none, none, NoError()));
  EXPECT_FALSE(Point_Equals(Point_Create(NoError()), zero, NoError()));
  EXPECT_FALSE(Point_Equals(Point_Create(NoError()), 0, NoError()));
  EXPECT_THAT(FailureOf([&](char** e) { Size_op_Inequality(zero, 0, 0, e); }), StartsWith("Arg_InvalidCast"));
  EXPECT_FALSE(Rectangle_op_Inequality(zero, 0, 0, NoError()));
}

TEST(RectangleExports, IntersectUniteAndContain) {
  TavixHandle ten = Rect(0, 0, 10, 10);
  EXPECT_EQ(RectangleText(Rectangle_IntersectAB(ten, Rect(10, 0, 5, 5), NoError())), "{X=10,Y=0,Width=0,Height=5}");
  EXPECT_FALSE(Rectangle_IntersectsWith(ten, Rect(10, 0, 5, 5), NoError()));
  EXPECT_EQ(RectangleText(Rectangle_IntersectAB(ten, Rect(20, 20, 5, 5), NoError())), "{X=0,Y=0,Width=0,Height=0}");
  EXPECT_EQ(RectangleText(Rectangle_Union(Rect(10, 10, 5, 5), 0, NoError())), "{X=0,Y=0,Width=15,Height=15}");
  EXPECT_TRUE(Rectangle_Contains(ten, 9, 9, NoError()));
  EXPECT_FALSE(Rectangle_Contains(ten, 10, 5, NoError()));
  EXPECT_TRUE(Rectangle_ContainsR(ten, Rect(10, 10, 0, 0), NoError()));
  EXPECT_EQ(RectangleText(Rectangle_InflateRXY(Rect(10, 10, 4, 4), -3, 1, NoError())), "{X=13,Y=9,Width=-2,Height=6}");
  EXPECT_EQ(Rectangle_get_Right(Rect(2147483647, 0, 1, 0), NoError()), -2147483647 - 1);
  TavixHandle no_number = RectangleF_CreateXYWH(kNaN, 0, 5, 5, NoError());
  TavixHandle ten_f = RectangleF_op_Implicit(ten, NoError());
  EXPECT_TRUE(RectangleF_get_IsEmpty(RectangleF_IntersectAB(ten_f, no_number, NoError()), NoError()));
  EXPECT_FALSE(Rectangle_get_IsEmpty(Rect(5, 5, 0, 0), NoError()));
  TavixHandle minus_zero = RectangleF_CreateXYWH(-0.0f, 0, 5, 5, NoError());
  EXPECT_EQ(Take(RectangleF_ToString(RectangleF_IntersectAB(minus_zero, ten_f, NoError()), NoError())),
            "{X=0,Y=0,Width=5,Height=5}");
}

TEST(ColorExports, DescribeColors) {
  struct Case {
    TavixHandle color;
    int32_t argb;
    const char *name, *text;
    bool named;
  };
  for (const Case& c : {
           Case{Color_get_Transparent(NoError()), 16777215, "Transparent", "Color [Transparent]", true},
           Case{Color_Empty(NoError()), 0, "0", "Color [Empty]", false},
           Case{0, 0, "0", "Color [Empty]", false},
           Case{Color_FromArgb(0, NoError()), 0, "0", "Color [A=0, R=0, G=0, B=0]", false},
           Case{Color_FromArgb(-1, NoError()), -1, "ffffffff", "Color [A=255, R=255, G=255, B=255]", false},
           Case{Color_FromArgbAB(128, Color_get_Red(NoError()), NoError()), int32_t(0x80FF0000), "80ff0000",
                "Color [A=128, R=255, G=0, B=0]", false},
           Case{Color_FromName("reD", NoError()), int32_t(0xFFFF0000), "Red", "Color [Red]", true},
           Case{Color_FromName("rebeccapurple", NoError()), int32_t(0xFF663399), "RebeccaPurple",
                "Color [RebeccaPurple]", true},
           Case{Color_FromName("Fox", NoError()), 0, "Fox", "Color [Fox]", true},
       }) {
    EXPECT_EQ(Color_ToArgb(c.color, NoError()), c.argb) << c.name;
    EXPECT_EQ(Take(Color_get_Name(c.color, NoError())), c.name);
    EXPECT_EQ(Take(Color_ToString(c.color, NoError())), c.text);
    EXPECT_EQ(Color_get_IsNamedColor(c.color, NoError()), c.named) << c.name;
  }
  EXPECT_TRUE(Color_get_IsSystemColor(Color_FromName("Control", NoError()), NoError()));
  EXPECT_EQ(Color_get_A(Color_FromName("Control", NoError()), NoError()), 255);
  EXPECT_FALSE(Color_op_Equality(Color_FromArgb(-1, NoError()), Color_get_White(NoError()), NoError()));
  EXPECT_TRUE(Color_Equals(Color_FromName("red", NoError()), Color_get_Red(NoError()), NoError()));
  EXPECT_FALSE(Color_Equals(Color_Empty(NoError()), 0, NoError()));
}

TEST(ColorExports, MeasureColorsAndNameBadComponents) {
  EXPECT_EQ(Color_GetHue(Color_get_Yellow(NoError()), NoError()), 60);
  EXPECT_EQ(Color_GetHue(Color_get_Magenta(NoError()), NoError()), 300);
  EXPECT_EQ(Color_GetSaturation(Color_get_Gray(NoError()), NoError()), 0);
  EXPECT_EQ(Color_GetSaturation(Color_FromArgb(int32_t(0xFFC86464), NoError()), NoError()), 100.0f / 210.0f);
  EXPECT_EQ(Color_GetBrightness(Color_get_Red(NoError()), NoError()), 0.5f);
  EXPECT_THAT(FailureOf([](char** e) { Color_FromArgbRGB(300, -1, 0, e); }),
              StartsWith("InvalidEx2BoundArgument, red, 300, 0, 255:"));
  EXPECT_THAT(FailureOf([](char** e) { Color_FromArgbAB(-1, 0, e); }),
              StartsWith("InvalidEx2BoundArgument, alpha, -1, 0, 255:"));
}

}  // namespace
}  // namespace tavix
