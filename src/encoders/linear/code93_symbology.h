#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Code 93: the characters of Code 39 in less room, always with two check characters.
class Code93Symbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The whole symbol for symbol values, with start, check characters and stop.
  static std::string ToPattern(std::u16string values);
};

}  // namespace tavix
