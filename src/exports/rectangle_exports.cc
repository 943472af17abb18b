#include "base/rectangle.h"
#include "canvas/geometry_helpers.h"
#include "exports/value_exports.h"
#include "tavix/rectangle.h"

using namespace tavix;

namespace {

template <class... Parts>
int32_t Hash(const BasicRectangle<Parts...>& r) {
  return HashComponents({r.X, r.Y, r.Width, r.Height});
}
template <class... Parts>
std::string Text(const BasicRectangle<Parts...>& r) {
  return "{X=" + NumberText(r.X) + ",Y=" + NumberText(r.Y) + ",Width=" + NumberText(r.Width) +
         ",Height=" + NumberText(r.Height) + "}";
}
template <class Kind, class Number>
Kind Inflated(const Kind& r, Number x, Number y) {
  return {WrappingSubtract(r.X, x), WrappingSubtract(r.Y, y), WrappingAdd(r.Width, WrappingAdd(x, x)),
          WrappingAdd(r.Height, WrappingAdd(y, y))};
}
Rectangle Converted(const RectangleF& r, int32_t (*convert)(float)) {
  return {convert(r.X), convert(r.Y), convert(r.Width), convert(r.Height)};
}

}  // namespace

// Both kinds of rectangles have these functions in the same form.
#define TAVIX_RECTANGLE_EXPORTS(Kind, Number, PointKind, SizeKind)                                             \
  TAVIX_VALUE_EXPORTS(Kind)                                                                                    \
  TAVIX_VALUE_GETTER(Kind, Number, X, v.X)                                                                     \
  TAVIX_VALUE_GETTER(Kind, Number, Y, v.Y)                                                                     \
  TAVIX_VALUE_GETTER(Kind, Number, Width, v.Width)                                                             \
  TAVIX_VALUE_GETTER(Kind, Number, Height, v.Height)                                                           \
  TAVIX_VALUE_GETTER(Kind, Number, Left, v.X)                                                                  \
  TAVIX_VALUE_GETTER(Kind, Number, Top, v.Y)                                                                   \
  TAVIX_VALUE_GETTER(Kind, Number, Right, v.Right())                                                           \
  TAVIX_VALUE_GETTER(Kind, Number, Bottom, v.Bottom())                                                         \
  TAVIX_VALUE_SETTER(Kind, Number, X)                                                                          \
  TAVIX_VALUE_SETTER(Kind, Number, Y)                                                                          \
  TAVIX_VALUE_SETTER(Kind, Number, Width)                                                                      \
  TAVIX_VALUE_SETTER(Kind, Number, Height)                                                                     \
  TAVIX_CONVERSION_EXPORT(Kind##_get_Location, Kind, a.Location())                                             \
  TAVIX_CONVERSION_EXPORT(Kind##_get_Size, Kind, a.Size())                                                     \
  TavixHandle Kind##_CreateXYWH(Number x, Number y, Number width, Number height, char** error) {               \
    return Export(error, [&] { return ValueToPtr(Kind{x, y, width, height}); });                               \
  }                                                                                                            \
  TavixHandle Kind##_FromLTRB(Number left, Number top, Number right, Number bottom, char** error) {            \
    return Export(error, [&] { return ValueToPtr(Kind::FromEdges(left, top, right, bottom)); });               \
  }                                                                                                            \
  TAVIX_BINARY_EXPORT(Kind##_CreateLS, PointKind, SizeKind, (Kind{a.X, a.Y, b.Width, b.Height}))               \
  TAVIX_BINARY_EXPORT(Kind##_IntersectAB, Kind, Kind, Intersect(a, b))                                         \
  TAVIX_BINARY_EXPORT(Kind##_set_Size, Kind, SizeKind, (Kind{a.X, a.Y, b.Width, b.Height}))                    \
  TavixHandle Kind##_InflateRXY(TavixHandle rectangle, Number x, Number y, char** error) {                     \
    return Export(error, [&] { return ValueToPtr(Inflated(PtrToValue<Kind>(rectangle), x, y)); });             \
  }                                                                                                            \
  uint8_t Kind##_Contains(TavixHandle rectangle, Number x, Number y, char** error) {                           \
    return Export(error, [&] { return PtrToValue<Kind>(rectangle).Contains(PointKind{x, y}); });               \
  }                                                                                                            \
  uint8_t Kind##_ContainsP(TavixHandle rectangle, TavixHandle point, char** error) {                           \
    return Export(error, [&] { return PtrToValue<Kind>(rectangle).Contains(PtrToValue<PointKind>(point)); });  \
  }                                                                                                            \
  uint8_t Kind##_ContainsR(TavixHandle rectangle, TavixHandle other, char** error) {                           \
    return Export(error, [&] { return PtrToValue<Kind>(rectangle).Contains(PtrToValue<Kind>(other)); });       \
  }                                                                                                            \
  uint8_t Kind##_IntersectsWith(TavixHandle rectangle, TavixHandle other, char** error) {                      \
    return Export(error, [&] { return PtrToValue<Kind>(rectangle).IntersectsWith(PtrToValue<Kind>(other)); }); \
  }                                                                                                            \
  void Kind##_Inflate(TavixHandle rectangle, Number, Number, char** error) {                                   \
    Export(error, [&] { PtrToValue<Kind>(rectangle); });                                                       \
  }                                                                                                            \
  void Kind##_OffsetXY(TavixHandle rectangle, Number, Number, char** error) {                                  \
    Export(error, [&] { PtrToValue<Kind>(rectangle); });                                                       \
  }                                                                                                            \
  void Kind##_InflateS(TavixHandle rectangle, TavixHandle size, char** error) {                                \
    Export(error, [&] { TestHandles<Kind, SizeKind>(rectangle, size); });                                      \
  }                                                                                                            \
  void Kind##_Intersect(TavixHandle rectangle, TavixHandle other, char** error) {                              \
    Export(error, [&] { TestHandles<Kind, Kind>(rectangle, other); });                                         \
  }                                                                                                            \
  void Kind##_Offset(TavixHandle rectangle, TavixHandle point, char** error) {                                 \
    Export(error, [&] { TestHandles<Kind, PointKind>(rectangle, point); });                                    \
  }

TAVIX_RECTANGLE_EXPORTS(Rectangle, int32_t, Point, Size)
TAVIX_RECTANGLE_EXPORTS(RectangleF, float, PointF, SizeF)

// Whole rectangles are empty only when all is 0, the others as soon as they have no area.
TAVIX_VALUE_GETTER(Rectangle, uint8_t, IsEmpty, v == Rectangle{})
uint8_t RectangleF_get_IsEmpty(TavixHandle rectangle, char** error) {
  return Export(error, [&] {
    RectangleF r = PtrToValue<RectangleF>(rectangle);
    return r.Width <= 0 || r.Height <= 0;
  });
}

TAVIX_BINARY_EXPORT(Rectangle_Union, Rectangle, Rectangle, Union(a, b))
TAVIX_CONVERSION_EXPORT(Rectangle_Round, RectangleF, Converted(a, RoundToInt))
TAVIX_CONVERSION_EXPORT(Rectangle_Truncate, RectangleF, Converted(a, TruncateToInt))
TavixHandle Rectangle_Ceiling(TavixHandle, TavixHandle rectangle_f, char** error) {
  return Export(error, [&] { return ValueToPtr(Converted(PtrToValue<RectangleF>(rectangle_f), CeilingToInt)); });
}
uint8_t Rectangle_op_Equality(TavixHandle unused, TavixHandle a, TavixHandle b, char** error) {
  return Export(error, [&] {
    PtrToValue<Rectangle>(unused);
    return PtrToValue<Rectangle>(a) == PtrToValue<Rectangle>(b);
  });
}
uint8_t Rectangle_op_Inequality(TavixHandle, TavixHandle a, TavixHandle b, char** error) {
  return Export(error, [&] { return PtrToValue<Rectangle>(a) != PtrToValue<Rectangle>(b); });
}
void Rectangle_set_Location(TavixHandle rectangle, TavixHandle point, char** error) {
  Export(error, [&] { TestHandles<Rectangle, Point>(rectangle, point); });
}

TAVIX_VALUE_COMPARISONS(RectangleF)
TAVIX_CONVERSION_EXPORT(RectangleF_op_Implicit, Rectangle, GeometryHelpers::ToFloats(a))
TavixHandle RectangleF_Union(TavixHandle unused, TavixHandle a, TavixHandle b, char** error) {
  return Export(error, [&] {
    PtrToValue<RectangleF>(unused);
    return ValueToPtr(Union(PtrToValue<RectangleF>(a), PtrToValue<RectangleF>(b)));
  });
}
TAVIX_BINARY_EXPORT(RectangleF_set_Location, RectangleF, PointF, (RectangleF{b.X, b.Y, a.Width, a.Height}))
