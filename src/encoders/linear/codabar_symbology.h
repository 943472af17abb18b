#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Codabar: digits and - $ : / . + between a start and a stop letter, A to D, which the settings choose.
class CodabarSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
