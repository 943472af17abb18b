#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Code 16K: the characters of Code 128 in 2 to 16 rows of five, with lines between the rows.
class Code16KSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;

 protected:
  // Rows are 0.3 to 0.4 inch high.
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;
  // The lines between the rows, above the first and below the last, in place of a border.
  void DrawBorder(DrawingGraphics& graphics, const GeneratorContext& settings,
                  const LayoutRecord& layout) const override;

 private:
  // The values of all symbol characters, check characters included, row by row.
  std::u16string ToValues(const std::u16string& text) const;
};

}  // namespace tavix
