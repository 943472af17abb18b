#include "base/stream.h"
#include "exports/marshalling.h"
#include "generator/barcode_settings.h"
#include "graphics/drawing_image.h"
#include "tavix/barcode_settings.h"
#include "values/color.h"

using namespace tavix;

namespace {

template <class Read>
auto Get(TavixHandle settings, char** error, Read read, const char* function = __builtin_FUNCTION()) {
  return Export(
      error, [&] { return read(*RequireObject<BarcodeSettings>(settings)); }, function);
}

template <class Write>
void Set(TavixHandle settings, char** error, Write write, const char* function = __builtin_FUNCTION()) {
  Export(
      error, [&] { write(*RequireObject<BarcodeSettings>(settings)); }, function);
}

void SetFont(TavixHandle settings, std::shared_ptr<ScaledFont> BarcodeSettings::*font, const char* family, float size,
             int32_t style, char** error, const char* function = __builtin_FUNCTION()) {
  Set(
      settings, error, [&](BarcodeSettings& s) { s.*font = MakeFont(PtrToString(family), size, style); }, function);
}

}  // namespace

TavixHandle BarcodeSettings_CreateBarcodeSettings(char** error) {
  return Export(error, [&] { return ObjectToPtr(std::make_shared<BarcodeSettings>()); });
}

char* BarcodeSettings_get_Data(TavixHandle settings, char** error) {
  return Get(settings, error, [](BarcodeSettings& s) { return StringToPtr(s.GetData()); });
}
char* BarcodeSettings_get_Data2D(TavixHandle settings, char** error) {
  return Get(settings, error, [](BarcodeSettings& s) { return StringToPtr(s.GetData2D()); });
}
void BarcodeSettings_set_Data(TavixHandle settings, const char* value, char** error) {
  Set(settings, error, [&](BarcodeSettings& s) { s.Data = PtrToString(value); });
}
void BarcodeSettings_set_Data2D(TavixHandle settings, const char* value, char** error) {
  Set(settings, error, [&](BarcodeSettings& s) { s.Data2D = PtrToString(value); });
}

void BarcodeSettings_SetTextFont(TavixHandle settings, const char* family, float size, int32_t style, char** error) {
  SetFont(settings, &BarcodeSettings::TextFont, family, size, style, error);
}
void BarcodeSettings_SetTopTextFont(TavixHandle settings, const char* family, float size, int32_t style, char** error) {
  SetFont(settings, &BarcodeSettings::TopTextFont, family, size, style, error);
}
void BarcodeSettings_SetBottomTextFont(TavixHandle settings, const char* family, float size, int32_t style,
                                       char** error) {
  SetFont(settings, &BarcodeSettings::BottomTextFont, family, size, style, error);
}

void BarcodeSettings_SetQRCodeLogoImage(TavixHandle settings, const char* path, char** error) {
  Set(settings, error, [&](BarcodeSettings& s) { s.QRCodeLogoImage = DrawingImage::FromFile(path ? path : ""); });
}
void BarcodeSettings_SetQRCodeLogoImageI(TavixHandle settings, TavixHandle stream, char** error) {
  Set(settings, error,
      [&](BarcodeSettings& s) { s.QRCodeLogoImage = DrawingImage::FromStream(*RequireObject<Stream>(stream)); });
}

// The other properties: a getter and a setter each, which store what they are given.
#define TAVIX_SETTING(Property, Result, Argument, read, write)                              \
  Result BarcodeSettings_get_##Property(TavixHandle settings, char** error) {               \
    return Get(settings, error, [](BarcodeSettings& s) -> Result { return read; });         \
  }                                                                                         \
  void BarcodeSettings_set_##Property(TavixHandle settings, Argument value, char** error) { \
    Set(settings, error, [&](BarcodeSettings& s) { s.Property = write; });                  \
  }
#define TAVIX_TEXT_SETTING(Property) \
  TAVIX_SETTING(Property, char*, const char*, StringToPtr(s.Property), PtrToString(value))
#define TAVIX_COLOR_SETTING(Property) \
  TAVIX_SETTING(Property, TavixHandle, TavixHandle, ValueToPtr(s.Property), PtrToValue<Color>(value))
// Numbers and enumerations.
#define TAVIX_NUMBER_SETTING(Property, Type) \
  TAVIX_SETTING(Property, Type, Type, static_cast<Type>(s.Property), static_cast<decltype(s.Property)>(value))

TAVIX_TEXT_SETTING(TopText)
TAVIX_TEXT_SETTING(BottomText)
TAVIX_TEXT_SETTING(SupData)

TAVIX_COLOR_SETTING(BackColor)
TAVIX_COLOR_SETTING(FontColor)
TAVIX_COLOR_SETTING(TopTextColor)
TAVIX_COLOR_SETTING(BottomTextColor)
TAVIX_COLOR_SETTING(BorderColor)

TAVIX_NUMBER_SETTING(DpiX, float)
TAVIX_NUMBER_SETTING(DpiY, float)
TAVIX_NUMBER_SETTING(X, float)
TAVIX_NUMBER_SETTING(Y, float)
TAVIX_NUMBER_SETTING(XYRatio, float)
TAVIX_NUMBER_SETTING(BarHeight, float)
TAVIX_NUMBER_SETTING(WideNarrowRatio, float)
TAVIX_NUMBER_SETTING(ImageWidth, float)
TAVIX_NUMBER_SETTING(ImageHeight, float)
TAVIX_NUMBER_SETTING(LeftMargin, float)
TAVIX_NUMBER_SETTING(TopMargin, float)
TAVIX_NUMBER_SETTING(RightMargin, float)
TAVIX_NUMBER_SETTING(BottomMargin, float)
TAVIX_NUMBER_SETTING(Rotate, float)
TAVIX_NUMBER_SETTING(TextMargin, float)
TAVIX_NUMBER_SETTING(TopTextMargin, float)
TAVIX_NUMBER_SETTING(BorderWidth, float)
TAVIX_NUMBER_SETTING(SupSpace, float)

TAVIX_NUMBER_SETTING(AutoResize, uint8_t)
TAVIX_NUMBER_SETTING(ShowText, uint8_t)
TAVIX_NUMBER_SETTING(ShowTextOnBottom, uint8_t)
TAVIX_NUMBER_SETTING(ShowCheckSumChar, uint8_t)
TAVIX_NUMBER_SETTING(ShowStartCharAndStopChar, uint8_t)
TAVIX_NUMBER_SETTING(ShowTopText, uint8_t)
TAVIX_NUMBER_SETTING(ShowBottomText, uint8_t)
TAVIX_NUMBER_SETTING(HasBorder, uint8_t)
TAVIX_NUMBER_SETTING(Pdf417Truncated, uint8_t)
TAVIX_NUMBER_SETTING(UseAntiAlias, uint8_t)

TAVIX_NUMBER_SETTING(Type, int32_t)
TAVIX_NUMBER_SETTING(Unit, int32_t)
TAVIX_NUMBER_SETTING(ResolutionType, int32_t)
TAVIX_NUMBER_SETTING(TextAlignment, int32_t)
TAVIX_NUMBER_SETTING(TopTextAligment, int32_t)
TAVIX_NUMBER_SETTING(BottomTextAligment, int32_t)
TAVIX_NUMBER_SETTING(BorderDashStyle, int32_t)
TAVIX_NUMBER_SETTING(UseChecksum, int32_t)
TAVIX_NUMBER_SETTING(CodabarStartChar, int32_t)
TAVIX_NUMBER_SETTING(CodabarStopChar, int32_t)
TAVIX_NUMBER_SETTING(Code128SetMode, int32_t)
TAVIX_NUMBER_SETTING(ITF14BearerBars, int32_t)
TAVIX_NUMBER_SETTING(QRCodeDataMode, int32_t)
TAVIX_NUMBER_SETTING(QRCodeECL, int32_t)
TAVIX_NUMBER_SETTING(Pdf417DataMode, int32_t)
TAVIX_NUMBER_SETTING(Pdf417ECL, int32_t)
TAVIX_NUMBER_SETTING(RowCount, int32_t)
TAVIX_NUMBER_SETTING(ColumnCount, int32_t)
TAVIX_NUMBER_SETTING(MacroFileIndex, int32_t)
TAVIX_NUMBER_SETTING(MacroSegmentIndex, int32_t)
TAVIX_NUMBER_SETTING(DataMatrixSymbolShape, int32_t)
TAVIX_NUMBER_SETTING(AztecLayers, int32_t)
TAVIX_NUMBER_SETTING(AztecErrorCorrection, int32_t)
TAVIX_NUMBER_SETTING(TextRenderingHint, int32_t)
