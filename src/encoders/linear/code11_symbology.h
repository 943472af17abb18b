#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Code 11, for telephone equipment: digits and dashes, usually with one check character or, from ten characters on,
// two.
class Code11Symbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
