#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "encoders/common/setting_types.h"
#include "symbology/bar_code_type.h"
#include "values/color.h"

namespace tavix {

class DrawingImage;
class ScaledFont;

// The face of a family, or of its closest stand-in, at a size in points. `style` holds FontStyle flags.
// Throws InvalidOperationException when no font is installed.
std::shared_ptr<ScaledFont> MakeFont(std::u16string_view family, float size, int32_t style);

// What a caller wants to see: one barcode, its texts, sizes and colors. Takes any value; BarCodeGenerator checks them
// when it draws. Sizes are in `Unit`. Switches are bytes, 0 for off, so that callers read back what they wrote.
struct BarcodeSettings {
  BarcodeSettings();

  // Data and Data2D stand in for each other: a caller who sets one of them gets it from both.
  const std::u16string& GetData() const { return Data.empty() ? Data2D : Data; }
  const std::u16string& GetData2D() const { return Data2D.empty() ? Data : Data2D; }

  BarCodeType Type = BarCodeType::Code128;
  std::u16string Data;
  std::u16string Data2D;
  std::u16string SupData;

  GraphicsUnit Unit = GraphicsUnit::Millimeter;
  float DpiX = 96;
  float DpiY = 96;
  tavix::ResolutionType ResolutionType = tavix::ResolutionType::Graphics;
  float X = 0.6f;
  float Y = 2;
  float XYRatio = 0;
  float BarHeight = 15;
  float WideNarrowRatio = 3;

  uint8_t AutoResize = 1;
  float ImageWidth = 100;
  float ImageHeight = 60;
  float LeftMargin = 4;
  float TopMargin = 1;
  float RightMargin = 4;
  float BottomMargin = 1;
  float SupSpace = 4;
  float Rotate = 0;  // degrees clockwise

  Color BackColor = KnownColor::White;
  Color FontColor = KnownColor::Black;
  uint8_t HasBorder = 0;
  float BorderWidth = 1;
  Color BorderColor = KnownColor::Black;
  DashStyle BorderDashStyle = DashStyle::Solid;
  uint8_t UseAntiAlias = 0;  // stored only
  tavix::TextRenderingHint TextRenderingHint = tavix::TextRenderingHint::SystemDefault;

  uint8_t ShowText = 1;
  uint8_t ShowTextOnBottom = 0;
  StringAlignment TextAlignment = StringAlignment::Center;
  float TextMargin = 1;
  std::shared_ptr<ScaledFont> TextFont;

  uint8_t ShowTopText = 0;
  std::u16string TopText;
  Color TopTextColor = KnownColor::Black;
  StringAlignment TopTextAligment = StringAlignment::Center;
  float TopTextMargin = 0;
  std::shared_ptr<ScaledFont> TopTextFont;

  uint8_t ShowBottomText = 0;
  std::u16string BottomText;
  Color BottomTextColor = KnownColor::Black;
  StringAlignment BottomTextAligment = StringAlignment::Center;
  std::shared_ptr<ScaledFont> BottomTextFont;

  std::shared_ptr<DrawingImage> QRCodeLogoImage;

  CheckSumMode UseChecksum = CheckSumMode::Standard;
  uint8_t ShowCheckSumChar = 0;
  int32_t ColumnCount = 0;
  int32_t RowCount = 0;
  tavix::Code128SetMode Code128SetMode = tavix::Code128SetMode::Auto;
  CodabarChar CodabarStartChar = CodabarChar::A;
  CodabarChar CodabarStopChar = CodabarChar::A;
  uint8_t ShowStartCharAndStopChar = 0;
  ITF14BorderType ITF14BearerBars = ITF14BorderType::None;
  tavix::Pdf417DataMode Pdf417DataMode = tavix::Pdf417DataMode::Auto;
  tavix::Pdf417ECL Pdf417ECL = tavix::Pdf417ECL::Level0;
  uint8_t Pdf417Truncated = 0;
  int32_t MacroFileIndex = -1;
  int32_t MacroSegmentIndex = 0;
  int32_t AztecLayers = 0;
  int32_t AztecErrorCorrection = 23;
  tavix::DataMatrixSymbolShape DataMatrixSymbolShape = tavix::DataMatrixSymbolShape::Auto;
  tavix::QRCodeDataMode QRCodeDataMode = tavix::QRCodeDataMode::Auto;
  tavix::QRCodeECL QRCodeECL = tavix::QRCodeECL::L;
};

}  // namespace tavix
