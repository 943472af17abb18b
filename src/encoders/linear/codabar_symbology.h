#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Codabar: digits and - $ : / . + between a start and a stop letter, A to D, which the settings choose.
class CodabarSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  // The letters may stand at both ends of the text, when they are those of the settings.
  std::string Encode(const std::u16string& text) override;

 private:
  char16_t GetLetter(const char* setting, CodabarChar value) const;
};

}  // namespace tavix
