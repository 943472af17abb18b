#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Aztec, compact and full. Text with characters above 255 is written as UTF-8.
class AztecSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  // Throws ArgumentException when the text does not fit into the symbol.
  std::string Encode(const std::u16string& text) override;

 protected:
  // Modules are squares.
  void MeasureBars(const GeneratorContext&, LayoutRecord& layout) const override {
    layout.BarHeight = layout.ModuleWidth;
  }
};

}  // namespace tavix
