#include "base/rectangle.h"
#include "exports/value_exports.h"
#include "tavix/point.h"

using namespace tavix;

namespace {

int32_t Hash(const Point& p) { return HashComponents({p.X, p.Y}); }
int32_t Hash(const PointF& p) { return HashComponents({p.X, p.Y}); }
std::string Text(const Point& p) { return "{X=" + NumberText(p.X) + ",Y=" + NumberText(p.Y) + "}"; }
std::string Text(const PointF& p) { return "{X=" + NumberText(p.X) + ", Y=" + NumberText(p.Y) + "}"; }

template <class PointKind, class Number>
PointKind Moved(const PointKind& p, Number dx, Number dy) {
  return {WrappingAdd(p.X, dx), WrappingAdd(p.Y, dy)};
}
template <class PointKind, class Number>
PointKind MovedBack(const PointKind& p, Number dx, Number dy) {
  return {WrappingSubtract(p.X, dx), WrappingSubtract(p.Y, dy)};
}
float ToFloat(int32_t value) { return static_cast<float>(value); }

}  // namespace

TAVIX_VALUE_EXPORTS(Point)
TAVIX_VALUE_EXPORTS(PointF)
TAVIX_VALUE_COMPARISONS(Point)
TAVIX_VALUE_COMPARISONS(PointF)
TAVIX_VALUE_GETTER(Point, int32_t, X, v.X)
TAVIX_VALUE_GETTER(Point, int32_t, Y, v.Y)
TAVIX_VALUE_GETTER(PointF, float, X, v.X)
TAVIX_VALUE_GETTER(PointF, float, Y, v.Y)
TAVIX_VALUE_GETTER(Point, uint8_t, IsEmpty, v == Point{})
TAVIX_VALUE_GETTER(PointF, uint8_t, IsEmpty, v == PointF{})

TavixHandle Point_CreateXY(int32_t x, int32_t y, char** error) {
  return Export(error, [&] { return ValueToPtr(Point{x, y}); });
}
TavixHandle PointF_CreateXY(float x, float y, char** error) {
  return Export(error, [&] { return ValueToPtr(PointF{x, y}); });
}

TavixHandle Point_set_X(TavixHandle point, int32_t value, char** error) {
  return Export(error, [&] { return ValueToPtr(Moved(PtrToValue<Point>(point), value, 0)); });
}
TavixHandle Point_set_Y(TavixHandle point, int32_t value, char** error) {
  return Export(error, [&] { return ValueToPtr(Moved(PtrToValue<Point>(point), 0, value)); });
}
TavixHandle PointF_set_X(TavixHandle point, float value, char** error) {
  return Export(error, [&] { return ValueToPtr(Moved(PtrToValue<PointF>(point), value, 0.0f)); });
}
TavixHandle PointF_set_Y(TavixHandle point, float value, char** error) {
  return Export(error, [&] { return ValueToPtr(Moved(PtrToValue<PointF>(point), 0.0f, value)); });
}

TAVIX_CONVERSION_EXPORT(Point_op_Implicit, Point, (PointF{ToFloat(a.X), ToFloat(a.Y)}))
TAVIX_CONVERSION_EXPORT(Point_op_Explicit, Point, (Size{a.X, a.Y}))
TAVIX_CONVERSION_EXPORT(Point_Ceiling, PointF, (Point{CeilingToInt(a.X), CeilingToInt(a.Y)}))
TAVIX_CONVERSION_EXPORT(Point_Round, PointF, (Point{RoundToInt(a.X), RoundToInt(a.Y)}))
TAVIX_CONVERSION_EXPORT(Point_Truncate, PointF, (Point{TruncateToInt(a.X), TruncateToInt(a.Y)}))

TAVIX_BINARY_EXPORT(Point_op_Addition, Point, Size, Moved(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(Point_Add, Point, Size, Moved(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(Point_op_Subtraction, Point, Size, MovedBack(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(Point_Subtract, Point, Size, MovedBack(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(PointF_op_Addition, PointF, Size, Moved(a, ToFloat(b.Width), ToFloat(b.Height)))
TAVIX_BINARY_EXPORT(PointF_Add, PointF, Size, Moved(a, ToFloat(b.Width), ToFloat(b.Height)))
TAVIX_BINARY_EXPORT(PointF_op_Subtraction, PointF, Size, MovedBack(a, ToFloat(b.Width), ToFloat(b.Height)))
TAVIX_BINARY_EXPORT(PointF_Subtract, PointF, Size, MovedBack(a, ToFloat(b.Width), ToFloat(b.Height)))
TAVIX_BINARY_EXPORT(PointF_op_AdditionPS, PointF, SizeF, Moved(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(PointF_AddPS, PointF, SizeF, Moved(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(PointF_op_SubtractionPS, PointF, SizeF, MovedBack(a, b.Width, b.Height))
TAVIX_BINARY_EXPORT(PointF_SubtractPS, PointF, SizeF, MovedBack(a, b.Width, b.Height))

void Point_Offset(TavixHandle point, int32_t, int32_t, char** error) {
  Export(error, [&] { PtrToValue<Point>(point); });
}
void Point_OffsetP(TavixHandle point, TavixHandle offset, char** error) {
  Export(error, [&] { TestHandles<Point, Point>(point, offset); });
}
