#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"
#include "symbology/two_of_five_patterns.h"

namespace tavix {

// Standard 2 of 5, also called industrial: a digit is five bars, the spaces between them say nothing. The base of the
// 2 of 5 symbologies that write one digit after the other.
class Standard2of5Symbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;

 protected:
  virtual const TwoOfFiveGuards& Guards() const { return kStandard2of5Guards; }
  // The elements of a digit with the space behind it.
  virtual std::string DigitElements(int digit) const;
  virtual bool HasCheckDigit() const { return UseChecksum() == CheckSumMode::Always; }
};

}  // namespace tavix
