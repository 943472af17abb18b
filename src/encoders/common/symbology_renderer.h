#pragma once

#include <string>
#include <string_view>

#include "base/exception.h"
#include "base/rectangle.h"
#include "base/size.h"
#include "canvas/bitmap.h"
#include "encoders/common/generator_context.h"
#include "encoders/common/symbology_layout.h"

namespace tavix {

// The base of every symbology: from settings to the finished picture of one barcode. A symbology says in Encode which
// bars stand for a text; size, texts, border, logo and rotation are the same for all and live here. A few symbologies
// also have rules of their own for the size of their bars, for the lines around them or for the place of their digits,
// and override the hooks below.
//
// An object draws one barcode on one thread.
class SymbologyRenderer {
 public:
  explicit SymbologyRenderer(GeneratorContext context);
  virtual ~SymbologyRenderer() = default;
  SymbologyRenderer(const SymbologyRenderer&) = delete;
  SymbologyRenderer& operator=(const SymbologyRenderer&) = delete;

  // The bars of the symbol as element characters, row by row:
  //   1  bar of one module              2  wide bar
  //   0  space of one module            *  wide space           3  space of two modules
  //   .  short bar, one module, at the bottom of the row
  //   A  ascender, D descender, T tracker: four-state bars of one module
  //   line feed  ends a row; the next one begins a bar height lower. All rows of a symbol are equally long.
  // A matrix symbol is written as rows of 1 and 0. Quiet zones are no part of it.
  //
  // `text` is GetData(). Called once. Before it, the text to show is `text`; SetText and SetCheckText replace it.
  // Throws BarcodeException when the text cannot be drawn; so does the caller for an empty pattern.
  virtual std::string Encode(const std::u16string& text) = 0;

  // Throws BarcodeException when the data or a setting allows no picture.
  canvas::Bitmap Render();
  // A picture of exactly `size`, which is in the unit of the settings, with the symbol in a module width that suits it.
  // Without `fit` the symbol keeps the module width of the settings. X counts as pixels in both cases.
  canvas::Bitmap RenderToSize(Size size, bool fit);

 protected:
  // ---- What encoders override. ----

  // The part of the text that the symbology can draw: filtered, cut, filled up. Encode calls it; nothing else does.
  virtual std::u16string ValidateData(const std::u16string& text) const { return text; }

  // Sets Layout().ModuleWidth: the setting X in whole pixels, 1 to 999.
  virtual void ComputeModuleWidth();
  // Sets Layout().BarHeight: the setting BarHeight in whole pixels, or a module for matrix symbols. For four-state and
  // short bars also BarOffset and ShortBarHeight. ModuleWidth and WideWidth are known by then.
  virtual void ComputeBarHeight();

  // How far the data text reaches beyond the bars to the left and to the right. Margins are no smaller.
  struct SideRoom {
    float Left = 0;
    float Right = 0;
  };
  virtual SideRoom MeasureTextBesideBars() const { return {}; }

  // Draws the border, in image pixels, before anything but the background is drawn.
  virtual void DrawBorder(DrawingGraphics& graphics);
  // Draws the data text, after the bars; (0, 0) is the corner of the symbol box. Called also when the text is hidden.
  // Returns by how much the bars of an add-on end above the symbol's.
  virtual float DrawText(DrawingGraphics& graphics);

  // ---- What encoders use. ----

  const GeneratorContext& Context() const { return context_; }
  LayoutRecord& Layout() { return layout_; }
  const LayoutRecord& Layout() const { return layout_; }

  // Symbologies with mandatory check characters need not ask: they always draw them, and no symbol is begun when the
  // caller refuses them.
  CheckSumMode UseChecksum() const { return context_.UseChecksum; }
  // Whether to draw check characters that the symbology usually has.
  bool UsesUsualChecksum() const {
    return context_.UseChecksum == CheckSumMode::Standard || context_.UseChecksum == CheckSumMode::Always;
  }

  // The text to encode. For linear symbologies a character above 255 has become two, its high and its low byte.
  const std::u16string& GetData() const { return data_; }
  // A text with characters above 255 as its UTF-8 bytes, one character a byte; any other text as it is.
  static std::u16string ToByteText(const std::u16string& text);

  // The text shown with the bars, and the check characters.
  void SetText(std::u16string text) { text_ = std::move(text); }
  void SetCheckText(std::u16string text) { check_text_ = std::move(text); }
  const std::u16string& GetCheckText() const { return check_text_; }
  // The shown text, for Code 128 followed by the check character when the settings want it.
  std::u16string GetTextWithChecksum() const;

  // The pattern that Encode returned.
  const std::string& GetPattern() const { return pattern_; }

  // Settings in pixels, across and down.
  float PixelsX(float value) const;
  float PixelsY(float value) const;

  // For DrawText: one line in the font and color of the data text, and its size.
  SizeF MeasureLine(const std::u16string& text) const;
  void DrawLine(DrawingGraphics& graphics, const std::u16string& text, float x, float y) const;
  // For DrawText: turns a part of the symbol box back into background, also where that is transparent.
  void EraseRectangle(DrawingGraphics& graphics, const RectangleF& rectangle) const;

  // The failure to throw for a text that cannot be drawn; the message begins with the name of the symbology.
  BarcodeException InvalidData(std::string_view fault) const;

 private:
  friend class SizedRendering;

  std::u16string GetShownText() const;

  void PrepareData();
  void ComputeLayout();
  void PlaceSymbol();
  void PlaceCaptions();

  void Draw(canvas::Bitmap& bitmap);
  void DrawSupplement(DrawingGraphics& graphics, float free_height) const;
  void DrawLogo(DrawingGraphics& graphics) const;

  GeneratorContext context_;
  LayoutRecord layout_;
  std::u16string data_;
  std::u16string text_;
  std::u16string check_text_;
  std::string pattern_;
  std::u16string supplement_text_;
  std::string supplement_pattern_;
};

}  // namespace tavix
