#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "encoders/common/setting_types.h"
#include "encoders/common/unit_converter.h"
#include "graphics/drawing_color.h"
#include "symbology/symbology_type.h"

namespace tavix {

class DrawingImage;
class ScaledFont;

// Dots per inch, above 0, by which sizes become pixels: DpiX for widths, DpiY for heights.
struct Resolution {
  float DpiX = 96;
  float DpiY = 96;
};

// The room around a symbol, in the unit of the settings.
struct Margins {
  float Left = 4;
  float Right = 4;
  float Top = 1;
  float Bottom = 1;
};

// A text above or below the symbol. In a picture of a requested size its margin lies on both sides.
struct TextBlock {
  std::u16string Text;
  std::shared_ptr<const ScaledFont> Font;
  DrawingColor Color = DrawingColor::Black;
  float Margin = 0;                                   // above an upper caption, in the unit of the settings
  StringAlignment Alignment = StringAlignment::Near;  // any other value than Near and Center is Far
  bool Visible = false;

  bool IsShown() const { return Visible && !Text.empty(); }
};

// Everything an encoder and the drawing know of one barcode: the caller's settings, checked and limited. Sizes are in
// `Unit`.
struct GeneratorContext {
  SymbologyType SymbologyFlag = SymbologyType::Code128;
  std::u16string Data;
  std::u16string Data2D;   // shown with matrix symbols in place of Data, when it is not blank
  std::u16string SupData;  // the add-on of EAN and UPC symbols

  GraphicsUnit Unit = GraphicsUnit::Millimeter;
  tavix::Resolution Resolution;
  float X = 0.6f;  // module width
  float Y = 2;
  float XYRatio = 0;
  float BarHeight = 15;
  float WideNarrowRatio = 3;

  bool AutoResize = true;  // the image is as large as its contents; else ImageWidth x ImageHeight
  float ImageWidth = 100;
  float ImageHeight = 60;
  tavix::Margins Margins;
  float TextMargin = 1;
  float SupSpace = 4;
  float Rotation = 0;  // degrees clockwise

  DrawingColor BackColor = DrawingColor::White;
  DrawingColor BarColor = DrawingColor::Black;
  DrawingColor TextColor = DrawingColor::Black;
  DrawingColor BorderColor = DrawingColor::Black;
  bool HasBorder = false;
  float BorderWidth = 1;
  DashStyle BorderDashStyle = DashStyle::Solid;

  tavix::TextPosition TextPosition = tavix::TextPosition::Above;
  StringAlignment TextAlignment = StringAlignment::Center;
  std::shared_ptr<const ScaledFont> TextFont;
  TextBlock TopTextBlock;
  TextBlock BottomTextBlock;
  std::shared_ptr<const DrawingImage> Logo;  // over the middle of QR Codes

  CheckSumMode UseChecksum = CheckSumMode::Standard;
  bool ShowCheckSumChar = false;
  int32_t ColumnCount = 0;
  int32_t RowCount = 0;

  tavix::Code128SetMode Code128SetMode = tavix::Code128SetMode::Auto;
  CodabarChar CodabarStartChar = CodabarChar::A;
  CodabarChar CodabarStopChar = CodabarChar::A;
  bool ShowStartCharAndStopChar = false;
  ITF14BorderType ITF14BearerBars = ITF14BorderType::None;
  int32_t AustraliaPostFormatCode = 11;

  tavix::Pdf417DataMode Pdf417DataMode = tavix::Pdf417DataMode::Auto;
  tavix::Pdf417ECL Pdf417ECL = tavix::Pdf417ECL::Level0;
  bool Pdf417Truncated = false;
  int32_t MacroFileIndex = -1;  // -1: no part of a series
  int32_t MacroSegmentIndex = 0;
  int32_t MacroSegmentCount = 0;
  tavix::QRCodeDataMode QRCodeDataMode = tavix::QRCodeDataMode::Auto;
  tavix::QRCodeECL QRCodeECL = tavix::QRCodeECL::L;
  int32_t AztecErrorCorrection = 23;  // percent, 5 to 95
  int32_t AztecLayers = 0;            // -4 to 32; 0: chosen from the data

  // How much larger than at 96 dots an inch letters are in pixels.
  float FontScale() const { return Resolution.DpiY / 96; }
  // Settings in pixels, across and down.
  float PixelsX(float value) const { return UnitConverter::ToPixels(Unit, Resolution.DpiX, value); }
  float PixelsY(float value) const { return UnitConverter::ToPixels(Unit, Resolution.DpiY, value); }
  // How high a square is, in pixels, that is `width` pixels wide.
  float SquareHeight(int width) const { return static_cast<float>(width) * Resolution.DpiY / Resolution.DpiX; }
};

}  // namespace tavix
