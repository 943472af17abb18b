#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// QR Code, versions 1 to 40. Text with characters above 255 is written as UTF-8.
class QrCodeSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  // A logo in the middle hides no more than the symbol can well repair: it raises the error correction, and where that
  // is not enough it is drawn smaller.
  std::string Encode(const std::u16string& text) override;

 protected:
  // Modules are squares.
  void MeasureBars(const GeneratorContext&, LayoutRecord& layout) const override {
    layout.BarHeight = layout.ModuleWidth;
  }
};

}  // namespace tavix
