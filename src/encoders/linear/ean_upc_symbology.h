#pragma once

#include <span>
#include <string>
#include <string_view>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// What the numbers on goods share: EAN-13, EAN-8, UPC-A and UPC-E. All end in the same check digit, and all show their
// digits where people expect them on a package: between the guard bars, the first and the last beside the symbol when
// they have no bars there.
class EanUpcSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

 protected:
  // Digits of the shown text that stand together, centred in a part of the symbol.
  struct DigitGroup {
    size_t First;
    size_t Count;
    int StartModule;
    int Modules;
  };

  // From left to right. Digits before the first group stand to the left of the symbol, those after the last to its
  // right.
  virtual std::span<const DigitGroup> DigitGroups() const = 0;

  // Digits below the bars stand between the guards, which are longer by as much. Too large a font is made smaller.
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;
  SideRoom MeasureTextBesideBars(const GeneratorContext& settings, const LayoutRecord& layout) const override;
  void DrawText(DrawingGraphics& graphics, const GeneratorContext& settings, const LayoutRecord& layout) const override;

  // The first `count` digits of the text, filled up with 0 on the right, and their check digit. Zeros that make an
  // article number 13 or 14 digits long do not count. Becomes the shown text.
  std::u16string ShowNumber(std::u16string_view text, size_t count);

  // A symbol of two halves with a guard between them. `left_sets` holds the set of each digit on the left.
  static std::string EncodeHalves(std::u16string_view digits, std::string_view left_sets);

 private:
  std::u16string GetDigitsBefore() const;
  std::u16string GetDigitsBehind() const;
};

}  // namespace tavix
