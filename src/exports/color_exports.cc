#include "exports/value_exports.h"
#include "tavix/color.h"
#include "values/color.h"

using namespace tavix;

#define TAVIX_NAMED_COLOR(name, argb)                                          \
  TavixHandle Color_get_##name(char** error) {                                 \
    return Export(error, [&] { return ValueToPtr(Color(KnownColor::name)); }); \
  }
TAVIX_WEB_COLORS(TAVIX_NAMED_COLOR)

TavixHandle Color_Empty(char** error) {
  return Export(error, [&] { return ValueToPtr(Color()); });
}
TavixHandle Color_FromArgb(int32_t argb, char** error) {
  return Export(error, [&] { return ValueToPtr(Color::FromArgb(static_cast<uint32_t>(argb))); });
}
TavixHandle Color_FromArgbRGB(int32_t red, int32_t green, int32_t blue, char** error) {
  return Export(error, [&] { return ValueToPtr(Color::FromArgb(255, red, green, blue)); });
}
TavixHandle Color_FromArgbARGB(int32_t alpha, int32_t red, int32_t green, int32_t blue, char** error) {
  return Export(error, [&] { return ValueToPtr(Color::FromArgb(alpha, red, green, blue)); });
}
TavixHandle Color_FromArgbAB(int32_t alpha, TavixHandle base, char** error) {
  return Export(error, [&] { return ValueToPtr(Color::FromArgb(alpha, PtrToValue<Color>(base))); });
}
TavixHandle Color_FromName(const char* name, char** error) {
  return Export(error, [&] { return ValueToPtr(Color::FromName(PtrToString(name))); });
}

TAVIX_VALUE_GETTER(Color, uint8_t, A, v.Component(24))
TAVIX_VALUE_GETTER(Color, uint8_t, R, v.Component(16))
TAVIX_VALUE_GETTER(Color, uint8_t, G, v.Component(8))
TAVIX_VALUE_GETTER(Color, uint8_t, B, v.Component(0))
TAVIX_VALUE_GETTER(Color, uint8_t, IsKnownColor, v.IsKnownColor())
TAVIX_VALUE_GETTER(Color, uint8_t, IsNamedColor, v.IsNamedColor())
TAVIX_VALUE_GETTER(Color, uint8_t, IsSystemColor, v.IsSystemColor())
TAVIX_VALUE_GETTER(Color, uint8_t, IsEmpty, v.IsEmpty())
TAVIX_VALUE_COMPARISONS(Color)

int32_t Color_ToArgb(TavixHandle color, char** error) {
  return Export(error, [&] { return static_cast<int32_t>(PtrToValue<Color>(color).ToArgb()); });
}
char* Color_get_Name(TavixHandle color, char** error) {
  return Export(error, [&] { return StringToPtr(PtrToValue<Color>(color).Name()); });
}
char* Color_ToString(TavixHandle color, char** error) {
  return Export(error, [&] { return StringToPtr(PtrToValue<Color>(color).ToString()); });
}
float Color_GetHue(TavixHandle color, char** error) {
  return Export(error, [&] { return PtrToValue<Color>(color).Hue(); });
}
float Color_GetSaturation(TavixHandle color, char** error) {
  return Export(error, [&] { return PtrToValue<Color>(color).Saturation(); });
}
float Color_GetBrightness(TavixHandle color, char** error) {
  return Export(error, [&] { return PtrToValue<Color>(color).Brightness(); });
}
uint8_t Color_Equals(TavixHandle color, TavixHandle other, char** error) {
  return Export(error, [&] { return EqualsAny<Color>(color, other); });
}
int32_t Color_GetHashCode(TavixHandle color, char** error) {
  return Export(error, [&] { return static_cast<int32_t>(PtrToValue<Color>(color).Hash()); });
}

TavixHandle Tavix_CreateColor(int32_t alpha, int32_t red, int32_t green, int32_t blue) {
  return Export(nullptr, [&] { return ValueToPtr(Color::FromArgb(alpha, red, green, blue)); });
}
