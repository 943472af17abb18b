// Every property of the settings: what is set is read back, from this property and no other, and copied where it
// should.
#include <gtest/gtest.h>

#include <functional>

#include "exports/call_test_helpers.h"
#include "tavix/bar_code_generator.h"
#include "tavix/barcode_settings.h"
#include "tavix/color.h"

namespace tavix {
namespace {

// Text, color and number as one: what the tests compare.
std::string Text(char* value) { return Take(value); }
std::string Text(TavixHandle color) {
  std::string text = std::to_string(Color_ToArgb(color, NoError()));
  Tavix_FreeHandle(color);
  return text;
}
template <class Number>
std::string Text(Number value) {
  return std::to_string(value);
}

struct Property {
  std::string Name;
  bool IsCopied;
  std::function<std::string(TavixHandle settings)> Get;
  std::function<void(TavixHandle settings, int number)> Set;  // to a value made of the number
};

#define PROPERTY(name, is_copied, value)                                                                        \
  Property {                                                                                                    \
#name, is_copied, [](TavixHandle settings) { return Text(BarcodeSettings_get_##name(settings, NoError())); }, \
        [](TavixHandle settings, [[maybe_unused]] int number) {                                        \
          BarcodeSettings_set_##name(settings, value, NoError());                                      \
        } \
  }
#define COPIED(name) PROPERTY(name, true, static_cast<decltype(BarcodeSettings_get_##name(0, nullptr))>(number))
#define KEPT(name) PROPERTY(name, false, static_cast<decltype(BarcodeSettings_get_##name(0, nullptr))>(number))
#define COPIED_TEXT(name) PROPERTY(name, true, std::to_string(number).c_str())
#define KEPT_TEXT(name) PROPERTY(name, false, std::to_string(number).c_str())
#define KEPT_COLOR(name) PROPERTY(name, false, Color_FromArgb(number, NoError()))

const std::vector<Property>& Properties() {
  static const std::vector<Property> properties = {
      COPIED_TEXT(Data),
      COPIED_TEXT(Data2D),
      COPIED_TEXT(TopText),
      KEPT_TEXT(BottomText),
      COPIED_TEXT(SupData),
      KEPT_COLOR(BackColor),
      KEPT_COLOR(FontColor),
      KEPT_COLOR(TopTextColor),
      KEPT_COLOR(BottomTextColor),
      KEPT_COLOR(BorderColor),
      COPIED(DpiX),
      COPIED(DpiY),
      COPIED(X),
      COPIED(Y),
      COPIED(XYRatio),
      COPIED(BarHeight),
      COPIED(WideNarrowRatio),
      COPIED(ImageWidth),
      COPIED(ImageHeight),
      COPIED(LeftMargin),
      COPIED(TopMargin),
      COPIED(RightMargin),
      COPIED(BottomMargin),
      COPIED(Rotate),
      COPIED(TextMargin),
      KEPT(TopTextMargin),
      COPIED(BorderWidth),
      COPIED(SupSpace),
      COPIED(AutoResize),
      COPIED(ShowText),
      COPIED(ShowTextOnBottom),
      COPIED(ShowCheckSumChar),
      KEPT(ShowStartCharAndStopChar),
      COPIED(ShowTopText),
      KEPT(ShowBottomText),
      COPIED(HasBorder),
      COPIED(Pdf417Truncated),
      COPIED(UseAntiAlias),
      KEPT(Type),
      COPIED(Unit),
      COPIED(ResolutionType),
      COPIED(TextAlignment),
      KEPT(TopTextAligment),
      KEPT(BottomTextAligment),
      COPIED(BorderDashStyle),
      COPIED(UseChecksum),
      COPIED(CodabarStartChar),
      COPIED(CodabarStopChar),
      COPIED(Code128SetMode),
      KEPT(ITF14BearerBars),
      COPIED(QRCodeDataMode),
      COPIED(QRCodeECL),
      COPIED(Pdf417DataMode),
      COPIED(Pdf417ECL),
      COPIED(RowCount),
      COPIED(ColumnCount),
      COPIED(MacroFileIndex),
      COPIED(MacroSegmentIndex),
      KEPT(AztecLayers),
      KEPT(AztecErrorCorrection),
      KEPT(DataMatrixSymbolShape),
      COPIED(TextRenderingHint),
  };
  return properties;
}

TEST(SettingsProperties, KeepTheirOwnValuesAndTravelInCopies) {
  TavixHandle source = BarcodeSettings_CreateBarcodeSettings(NoError());
  TavixHandle target = BarcodeSettings_CreateBarcodeSettings(NoError());
  std::vector<std::string> defaults;
  for (const Property& property : Properties()) defaults.push_back(property.Get(target));
  // No value stands there before, and each belongs to one property.
  for (size_t i = 0; i < defaults.size(); ++i) Properties()[i].Set(source, 150 + static_cast<int>(i));
  BarCodeGenerator_CopySettings(0, target, source, NoError());
  for (size_t i = 0; i < defaults.size(); ++i) {
    const Property& property = Properties()[i];
    const std::string value = property.Get(source);
    EXPECT_EQ(std::stod(value), 150 + static_cast<int>(i)) << property.Name;
    EXPECT_EQ(property.Get(target), property.IsCopied ? value : defaults[i]) << property.Name;
  }
  for (TavixHandle settings : {source, target}) Tavix_FreeHandle(settings);
}

}  // namespace
}  // namespace tavix
