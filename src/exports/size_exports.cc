#include "base/rectangle.h"
#include "exports/value_exports.h"
#include "tavix/size.h"

using namespace tavix;

namespace {

int32_t Hash(const Size& s) { return HashComponents({s.Width, s.Height}); }
int32_t Hash(const SizeF& s) { return HashComponents({s.Width, s.Height}); }

template <class SizeKind>
std::string Text(const SizeKind& s) {
  return "{Width=" + NumberText(s.Width) + ", Height=" + NumberText(s.Height) + "}";
}
template <class SizeKind>
SizeKind Sum(const SizeKind& a, const SizeKind& b) {
  return {WrappingAdd(a.Width, b.Width), WrappingAdd(a.Height, b.Height)};
}
template <class SizeKind>
SizeKind Difference(const SizeKind& a, const SizeKind& b) {
  return {WrappingSubtract(a.Width, b.Width), WrappingSubtract(a.Height, b.Height)};
}
Size Truncated(const SizeF& s) { return {TruncateToInt(s.Width), TruncateToInt(s.Height)}; }

}  // namespace

TAVIX_VALUE_EXPORTS(Size)
TAVIX_VALUE_EXPORTS(SizeF)
TAVIX_VALUE_COMPARISONS(SizeF)
TAVIX_VALUE_GETTER(Size, int32_t, Width, v.Width)
TAVIX_VALUE_GETTER(Size, int32_t, Height, v.Height)
TAVIX_VALUE_GETTER(SizeF, float, Width, v.Width)
TAVIX_VALUE_GETTER(SizeF, float, Height, v.Height)
TAVIX_VALUE_GETTER(Size, uint8_t, IsEmpty, v == Size{})
TAVIX_VALUE_GETTER(SizeF, uint8_t, IsEmpty, v == SizeF{})
TAVIX_VALUE_SETTER(Size, int32_t, Width)
TAVIX_VALUE_SETTER(Size, int32_t, Height)
TAVIX_VALUE_SETTER(SizeF, float, Width)
TAVIX_VALUE_SETTER(SizeF, float, Height)

TavixHandle Size_CreateWH(int32_t width, int32_t height, char** error) {
  return Export(error, [&] { return ValueToPtr(Size{width, height}); });
}
TavixHandle SizeF_CreateWH(float width, float height, char** error) {
  return Export(error, [&] { return ValueToPtr(SizeF{width, height}); });
}

TAVIX_CONVERSION_EXPORT(Size_CreateS, Size, a)
TAVIX_CONVERSION_EXPORT(Size_CreateP, Point, (Size{a.X, a.Y}))
TAVIX_CONVERSION_EXPORT(Size_op_Implicit, Size, (SizeF{static_cast<float>(a.Width), static_cast<float>(a.Height)}))
TAVIX_CONVERSION_EXPORT(Size_op_Explicit, Size, (Point{a.Width, a.Height}))
TAVIX_CONVERSION_EXPORT(Size_Ceiling, SizeF, (Size{CeilingToInt(a.Width), CeilingToInt(a.Height)}))
TAVIX_CONVERSION_EXPORT(Size_Truncate, SizeF, Truncated(a))
TAVIX_CONVERSION_EXPORT(SizeF_CreateS, SizeF, a)
TAVIX_CONVERSION_EXPORT(SizeF_CreateP, PointF, (SizeF{a.X, a.Y}))
TAVIX_CONVERSION_EXPORT(SizeF_op_Explicit, SizeF, (PointF{a.Width, a.Height}))
TAVIX_CONVERSION_EXPORT(SizeF_ToPointF, SizeF, (PointF{a.Width, a.Height}))
TAVIX_CONVERSION_EXPORT(SizeF_ToSize, SizeF, Truncated(a))

TAVIX_BINARY_EXPORT(Size_op_Addition, Size, Size, Sum(a, b))
TAVIX_BINARY_EXPORT(Size_Add, Size, Size, Sum(a, b))
TAVIX_BINARY_EXPORT(Size_op_Subtraction, Size, Size, Difference(a, b))
TAVIX_BINARY_EXPORT(Size_Subtract, Size, Size, Difference(a, b))
TAVIX_BINARY_EXPORT(SizeF_op_Addition, SizeF, SizeF, Sum(a, b))
TAVIX_BINARY_EXPORT(SizeF_Add, SizeF, SizeF, Sum(a, b))
TAVIX_BINARY_EXPORT(SizeF_op_Subtraction, SizeF, SizeF, Difference(a, b))
TAVIX_BINARY_EXPORT(SizeF_Subtract, SizeF, SizeF, Difference(a, b))

uint8_t Size_op_Equality(TavixHandle a, TavixHandle b, char** error) {
  return Export(error, [&] { return PtrToValue<Size>(a) == PtrToValue<Size>(b); });
}
uint8_t Size_op_Inequality(TavixHandle unused, TavixHandle a, TavixHandle b, char** error) {
  return Export(error, [&] {
    PtrToValue<Size>(unused);
    return PtrToValue<Size>(a) != PtrToValue<Size>(b);
  });
}
TavixHandle Size_Round(TavixHandle unused, TavixHandle size_f, char** error) {
  return Export(error, [&] {
    SizeF size = PtrToValue<SizeF>(size_f);
    PtrToValue<Size>(unused);
    return ValueToPtr(Size{RoundToInt(size.Width), RoundToInt(size.Height)});
  });
}
