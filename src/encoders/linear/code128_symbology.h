#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Callers without a key for FNC1 type this letter for it.
inline constexpr char16_t kTypedFnc1 = u'f';

// Code 128: all characters up to 255, digits two to a symbol character. The base of the symbologies that write their
// data in Code 128.
class Code128Symbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The whole symbol for a text whose function characters 1 are kFnc1, with start, check character and stop.
  // Sets the check text; the shown text is the caller's.
  std::string EncodeValues(const std::u16string& text);
  // The same for symbol values, the start character first.
  std::string ToPattern(std::u16string values);
};

}  // namespace tavix
