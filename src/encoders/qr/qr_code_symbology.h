#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// QR Code, versions 1 to 40. Text with characters above 255 is written as UTF-8.
class QrCodeSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  // Small symbols that a logo will stand on have at least error correction M.
  std::string Encode(const std::u16string& text) override;

 protected:
  // Modules are squares.
  void ComputeBarHeight() override { Layout().BarHeight = Layout().ModuleWidth; }
};

}  // namespace tavix
