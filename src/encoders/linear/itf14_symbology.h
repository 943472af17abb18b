#pragma once

#include <string>

#include "encoders/linear/interleaved25_symbology.h"

namespace tavix {

// ITF-14, the number of a trade unit on its cardboard box: thirteen digits and a check digit.
//
// Bearer bars, above and below the bars or all around them, even out the pressure of printing plates and keep a slanted
// scan from reading a part of the number. They take the place of the image's border.
class Itf14Symbology : public Interleaved25Symbology {
 public:
  using Interleaved25Symbology::Interleaved25Symbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The symbol of `digits` with the sides of the frame, if it has one.
  std::string ToFramedPattern(std::u16string digits) const;

  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;
  bool HasBorder(const GeneratorContext&) const override { return false; }
  void DrawBorder(DrawingGraphics& graphics, const GeneratorContext& settings,
                  const LayoutRecord& layout) const override;

 private:
  bool HasFrame() const { return Context().ITF14BearerBars == ITF14BorderType::Frame; }
  bool HasBearerBars() const { return HasFrame() || Context().ITF14BearerBars == ITF14BorderType::TopAndBottom; }
};

// ITF-6, the add-on to ITF-14: six digits.
class Itf6Symbology : public Itf14Symbology {
 public:
  using Itf14Symbology::Itf14Symbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
