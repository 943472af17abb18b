#pragma once

#include <string>
#include <string_view>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Code 39: digits, capital letters and seven other characters; small letters are drawn as capitals. The base of the
// symbologies that write their data in Code 39.
class Code39Symbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The whole symbol for characters of Code 39, with start and stop.
  static std::string ToPattern(std::u16string_view characters);
  // The same with a check character when the settings ask for one always.
  std::string ToCheckedPattern(std::u16string characters) const;
};

}  // namespace tavix
