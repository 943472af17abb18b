// Everything that points, sizes and rectangles compute, whole and with fractions.
#include <gtest/gtest.h>

#include "exports/call_test_helpers.h"
#include "tavix/point.h"
#include "tavix/rectangle.h"
#include "tavix/size.h"

namespace tavix {
namespace {

using ToText = char* (*)(TavixHandle, char**);

struct Result {
  TavixHandle Value;
  ToText Write;
  const char* Text;
};

void ExpectTexts(const std::vector<Result>& results) {
  for (const Result& result : results) EXPECT_EQ(Take(result.Write(result.Value, NoError())), result.Text);
}

TavixHandle PointOf(int x, int y) { return Point_CreateXY(x, y, NoError()); }
TavixHandle PointOf(float x, float y) { return PointF_CreateXY(x, y, NoError()); }
TavixHandle SizeOf(int width, int height) { return Size_CreateWH(width, height, NoError()); }
TavixHandle SizeOf(float width, float height) { return SizeF_CreateWH(width, height, NoError()); }

TEST(GeometryExports, ComputePoints) {
  TavixHandle p = PointOf(7, 5), s = SizeOf(2, 3), f = PointOf(7.5f, 5.25f), sf = SizeOf(0.5f, 0.25f);
  ExpectTexts({
      {Point_Add(p, s, NoError()), Point_ToString, "{X=9,Y=8}"},
      {Point_op_Addition(p, s, NoError()), Point_ToString, "{X=9,Y=8}"},
      {Point_Subtract(p, s, NoError()), Point_ToString, "{X=5,Y=2}"},
      {Point_op_Subtraction(p, s, NoError()), Point_ToString, "{X=5,Y=2}"},
      {Point_set_Y(p, -1, NoError()), Point_ToString, "{X=7,Y=4}"},
      {Point_op_Implicit(p, NoError()), PointF_ToString, "{X=7, Y=5}"},
      {Point_op_Explicit(p, NoError()), Size_ToString, "{Width=7, Height=5}"},
      {Point_Empty(NoError()), Point_ToString, "{X=0,Y=0}"},
      {PointF_Add(f, s, NoError()), PointF_ToString, "{X=9.5, Y=8.25}"},
      {PointF_op_Addition(f, s, NoError()), PointF_ToString, "{X=9.5, Y=8.25}"},
      {PointF_Subtract(f, s, NoError()), PointF_ToString, "{X=5.5, Y=2.25}"},
      {PointF_op_Subtraction(f, s, NoError()), PointF_ToString, "{X=5.5, Y=2.25}"},
      {PointF_AddPS(f, sf, NoError()), PointF_ToString, "{X=8, Y=5.5}"},
      {PointF_op_AdditionPS(f, sf, NoError()), PointF_ToString, "{X=8, Y=5.5}"},
      {PointF_SubtractPS(f, sf, NoError()), PointF_ToString, "{X=7, Y=5}"},
      {PointF_op_SubtractionPS(f, sf, NoError()), PointF_ToString, "{X=7, Y=5}"},
      {PointF_set_X(f, 0.5f, NoError()), PointF_ToString, "{X=8, Y=5.25}"},
      {PointF_Empty(NoError()), PointF_ToString, "{X=0, Y=0}"},
  });
  EXPECT_EQ(Point_get_Y(p, NoError()), 5);
  EXPECT_EQ(PointF_get_Y(f, NoError()), 5.25f);
}

TEST(GeometryExports, ComputeSizes) {
  TavixHandle s = SizeOf(7, 5), t = SizeOf(2, 3), f = SizeOf(7.5f, -2.5f), g = SizeOf(0.5f, 1.5f);
  ExpectTexts({
      {Size_Add(s, t, NoError()), Size_ToString, "{Width=9, Height=8}"},
      {Size_op_Addition(s, t, NoError()), Size_ToString, "{Width=9, Height=8}"},
      {Size_Subtract(s, t, NoError()), Size_ToString, "{Width=5, Height=2}"},
      {Size_op_Subtraction(s, t, NoError()), Size_ToString, "{Width=5, Height=2}"},
      {Size_set_Height(s, 1, NoError()), Size_ToString, "{Width=7, Height=1}"},
      {Size_CreateS(s, NoError()), Size_ToString, "{Width=7, Height=5}"},
      {Size_CreateP(PointOf(4, 6), NoError()), Size_ToString, "{Width=4, Height=6}"},
      {Size_op_Implicit(s, NoError()), SizeF_ToString, "{Width=7, Height=5}"},
      {Size_op_Explicit(s, NoError()), Point_ToString, "{X=7,Y=5}"},
      {Size_Ceiling(f, NoError()), Size_ToString, "{Width=8, Height=-2}"},
      {Size_Round(0, f, NoError()), Size_ToString, "{Width=8, Height=-2}"},
      {Size_Truncate(f, NoError()), Size_ToString, "{Width=7, Height=-2}"},
      {Size_Empty(NoError()), Size_ToString, "{Width=0, Height=0}"},
      {SizeF_Add(f, g, NoError()), SizeF_ToString, "{Width=8, Height=-1}"},
      {SizeF_op_Addition(f, g, NoError()), SizeF_ToString, "{Width=8, Height=-1}"},
      {SizeF_Subtract(f, g, NoError()), SizeF_ToString, "{Width=7, Height=-4}"},
      {SizeF_op_Subtraction(f, g, NoError()), SizeF_ToString, "{Width=7, Height=-4}"},
      {SizeF_set_Width(f, 1, NoError()), SizeF_ToString, "{Width=1, Height=-2.5}"},
      {SizeF_set_Height(f, 1, NoError()), SizeF_ToString, "{Width=7.5, Height=1}"},
      {SizeF_CreateS(f, NoError()), SizeF_ToString, "{Width=7.5, Height=-2.5}"},
      {SizeF_CreateP(PointOf(0.5f, 2.0f), NoError()), SizeF_ToString, "{Width=0.5, Height=2}"},
      {SizeF_op_Explicit(f, NoError()), PointF_ToString, "{X=7.5, Y=-2.5}"},
      {SizeF_ToPointF(f, NoError()), PointF_ToString, "{X=7.5, Y=-2.5}"},
      {SizeF_ToSize(f, NoError()), Size_ToString, "{Width=7, Height=-2}"},
      {SizeF_Empty(NoError()), SizeF_ToString, "{Width=0, Height=0}"},
  });
  EXPECT_EQ(Size_get_Width(s, NoError()) * 10 + Size_get_Height(s, NoError()), 75);
  EXPECT_EQ(SizeF_get_Width(f, NoError()), 7.5f);
  EXPECT_EQ(SizeF_get_Height(f, NoError()), -2.5f);
}

// Rectangles exist twice, with the same functions.
#define EXPECT_RECTANGLE(Kind, Create, PointText, SizeText)                                                           \
  {                                                                                                                   \
    TavixHandle r = Kind##_CreateXYWH(10, 20, 30, 40, NoError());                                                     \
    EXPECT_EQ(Kind##_get_X(r, NoError()), 10);                                                                        \
    EXPECT_EQ(Kind##_get_Y(r, NoError()), 20);                                                                        \
    EXPECT_EQ(Kind##_get_Width(r, NoError()), 30);                                                                    \
    EXPECT_EQ(Kind##_get_Height(r, NoError()), 40);                                                                   \
    EXPECT_EQ(Kind##_get_Left(r, NoError()), 10);                                                                     \
    EXPECT_EQ(Kind##_get_Top(r, NoError()), 20);                                                                      \
    EXPECT_EQ(Kind##_get_Right(r, NoError()), 40);                                                                    \
    EXPECT_EQ(Kind##_get_Bottom(r, NoError()), 60);                                                                   \
    TavixHandle corner = Kind##_get_Location(r, NoError()), size = Kind##_get_Size(r, NoError());                     \
    ExpectTexts({                                                                                                     \
        {corner, PointText, Create == 0 ? "{X=10,Y=20}" : "{X=10, Y=20}"},                                            \
        {size, SizeText, "{Width=30, Height=40}"},                                                                    \
        {Kind##_CreateLS(corner, size, NoError()), Kind##_ToString, "{X=10,Y=20,Width=30,Height=40}"},                \
        {Kind##_FromLTRB(1, 2, 5, 9, NoError()), Kind##_ToString, "{X=1,Y=2,Width=4,Height=7}"},                      \
        {Kind##_set_X(r, 1, NoError()), Kind##_ToString, "{X=1,Y=20,Width=30,Height=40}"},                            \
        {Kind##_set_Y(r, 1, NoError()), Kind##_ToString, "{X=10,Y=1,Width=30,Height=40}"},                            \
        {Kind##_set_Width(r, 1, NoError()), Kind##_ToString, "{X=10,Y=20,Width=1,Height=40}"},                        \
        {Kind##_set_Height(r, 1, NoError()), Kind##_ToString, "{X=10,Y=20,Width=30,Height=1}"},                       \
        {Kind##_set_Size(Kind##_Empty(NoError()), size, NoError()), Kind##_ToString, "{X=0,Y=0,Width=30,Height=40}"}, \
        {Kind##_InflateRXY(r, 1, 2, NoError()), Kind##_ToString, "{X=9,Y=18,Width=32,Height=44}"},                    \
        {Kind##_IntersectAB(r, Kind##_CreateXYWH(0, 30, 20, 100, NoError()), NoError()), Kind##_ToString,             \
         "{X=10,Y=30,Width=10,Height=30}"},                                                                           \
    });                                                                                                               \
    EXPECT_TRUE(Kind##_Contains(r, 10, 20, NoError()));                                                               \
    EXPECT_FALSE(Kind##_Contains(r, 10, 60, NoError()));                                                              \
    EXPECT_TRUE(Kind##_ContainsP(r, corner, NoError()));                                                              \
    EXPECT_FALSE(Kind##_ContainsP(r, 0, NoError()));                                                                  \
    EXPECT_TRUE(Kind##_ContainsR(r, r, NoError()));                                                                   \
    EXPECT_FALSE(Kind##_ContainsR(r, Kind##_InflateRXY(r, 0, 1, NoError()), NoError()));                              \
    EXPECT_TRUE(Kind##_IntersectsWith(r, Kind##_CreateXYWH(39, 59, 5, 5, NoError()), NoError()));                     \
    EXPECT_FALSE(Kind##_IntersectsWith(r, Kind##_CreateXYWH(39, 60, 5, 5, NoError()), NoError()));                    \
    /* These change nothing; they refuse what is no rectangle. */                                                     \
    Kind##_Inflate(r, 1, 1, NoError());                                                                               \
    Kind##_InflateS(r, size, NoError());                                                                              \
    Kind##_Intersect(r, 0, NoError());                                                                                \
    Kind##_Offset(r, corner, NoError());                                                                              \
    Kind##_OffsetXY(r, 1, 1, NoError());                                                                              \
    EXPECT_EQ(Take(Kind##_ToString(r, NoError())), "{X=10,Y=20,Width=30,Height=40}");                                 \
    EXPECT_NE(FailureOf([&](char** e) { Kind##_Offset(size, corner, e); }), "");                                      \
  }

TEST(GeometryExports, ComputeRectangles) {
  EXPECT_RECTANGLE(Rectangle, 0, Point_ToString, Size_ToString)
  EXPECT_RECTANGLE(RectangleF, 1, PointF_ToString, SizeF_ToString)
  TavixHandle f = RectangleF_CreateXYWH(1.5f, -1.5f, 2.5f, 0.25f, NoError());
  ExpectTexts({
      {Rectangle_Ceiling(0, f, NoError()), Rectangle_ToString, "{X=2,Y=-1,Width=3,Height=1}"},
      {Rectangle_Round(f, NoError()), Rectangle_ToString, "{X=2,Y=-2,Width=2,Height=0}"},
      {Rectangle_Truncate(f, NoError()), Rectangle_ToString, "{X=1,Y=-1,Width=2,Height=0}"},
      {RectangleF_Union(0, f, RectangleF_CreateXYWH(0, 0, 1, 1, NoError()), NoError()), RectangleF_ToString,
       "{X=0,Y=-1.5,Width=4,Height=2.5}"},
      {RectangleF_set_Location(f, PointOf(5.0f, 6.0f), NoError()), RectangleF_ToString,
       "{X=5,Y=6,Width=2.5,Height=0.25}"},
  });
  TavixHandle r = Rectangle_Create(NoError());
  Rectangle_set_Location(r, PointOf(1, 2), NoError());  // changes nothing
  Point_Offset(PointOf(1, 2), 1, 1, NoError());         // nor do these
  Point_OffsetP(PointOf(1, 2), PointOf(1, 2), NoError());
  EXPECT_EQ(Take(Rectangle_ToString(r, NoError())), "{X=0,Y=0,Width=0,Height=0}");
}

TEST(GeometryExports, CompareByValue) {
  using Test = uint8_t (*)(TavixHandle, TavixHandle, char**);
  using Test3 = uint8_t (*)(TavixHandle, TavixHandle, TavixHandle, char**);
  struct Kind {
    TavixHandle (*Make)(int differing);  // 0 for the plain value, then one for each part that may differ
    int Parts;
    Test Equals, Equality, Inequality;
    int32_t (*Hash)(TavixHandle, char**);
    Test3 Equality3 = nullptr, Inequality3 = nullptr;  // with a first argument that plays no part
  };
  auto equal = [](const Kind& kind, TavixHandle a, TavixHandle b) {
    const bool is_equal = kind.Equals(a, b, NoError());
    if (kind.Equality) {
      EXPECT_EQ(kind.Equality(a, b, NoError()), is_equal);
    }
    if (kind.Inequality) {
      EXPECT_EQ(kind.Inequality(a, b, NoError()), !is_equal);
    }
    if (kind.Equality3) {
      EXPECT_EQ(kind.Equality3(0, a, b, NoError()), is_equal);
    }
    if (kind.Inequality3) {
      EXPECT_EQ(kind.Inequality3(0, a, b, NoError()), !is_equal);
    }
    return is_equal;
  };
  for (const Kind& kind : {
           Kind{[](int i) { return PointOf(1 + (i == 1), 2 + (i == 2)); }, 2, Point_Equals, Point_op_Equality,
                Point_op_Inequality, Point_GetHashCode},
           Kind{[](int i) { return PointOf(1.0f + (i == 1), 2.0f + (i == 2)); }, 2, PointF_Equals, PointF_op_Equality,
                PointF_op_Inequality, PointF_GetHashCode},
           Kind{[](int i) { return SizeOf(1 + (i == 1), 2 + (i == 2)); }, 2, Size_Equals, Size_op_Equality, nullptr,
                Size_GetHashCode, nullptr, Size_op_Inequality},
           Kind{[](int i) { return SizeOf(1.0f + (i == 1), 2.0f + (i == 2)); }, 2, SizeF_Equals, SizeF_op_Equality,
                SizeF_op_Inequality, SizeF_GetHashCode},
           Kind{[](int i) {
                  return Rectangle_CreateXYWH(1 + (i == 1), 2 + (i == 2), 3 + (i == 3), 4 + (i == 4), NoError());
                },
                4, Rectangle_Equals, nullptr, nullptr, Rectangle_GetHashCode, Rectangle_op_Equality,
                Rectangle_op_Inequality},
           Kind{[](int i) {
                  return RectangleF_CreateXYWH(1.0f + (i == 1), 2.0f + (i == 2), 3.0f + (i == 3), 4.0f + (i == 4),
                                               NoError());
                },
                4, RectangleF_Equals, RectangleF_op_Equality, RectangleF_op_Inequality, RectangleF_GetHashCode},
       }) {
    EXPECT_TRUE(equal(kind, kind.Make(0), kind.Make(0)));
    EXPECT_EQ(kind.Hash(kind.Make(0), NoError()), kind.Hash(kind.Make(0), NoError()));
    for (int part = 1; part <= kind.Parts; ++part) EXPECT_FALSE(equal(kind, kind.Make(0), kind.Make(part))) << part;
  }

  using IsEmpty = uint8_t (*)(TavixHandle, char**);
  for (auto [is_empty, empty, other] :
       {std::tuple<IsEmpty, TavixHandle, TavixHandle>{Point_get_IsEmpty, Point_Create(NoError()), PointOf(0, 1)},
        {PointF_get_IsEmpty, PointF_Create(NoError()), PointOf(0.5f, 0.0f)},
        {Size_get_IsEmpty, Size_Create(NoError()), SizeOf(0, 1)},
        {SizeF_get_IsEmpty, SizeF_Create(NoError()), SizeOf(0.5f, 0.0f)},
        {RectangleF_get_IsEmpty, RectangleF_Create(NoError()), RectangleF_CreateXYWH(0, 0, 1, 1, NoError())}}) {
    EXPECT_TRUE(is_empty(empty, NoError()));
    EXPECT_FALSE(is_empty(other, NoError()));
  }
}

}  // namespace
}  // namespace tavix
