#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// MSI: four bits a digit, each a wide or a narrow bar, with a modulo-10 check digit on request.
class MsiSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
