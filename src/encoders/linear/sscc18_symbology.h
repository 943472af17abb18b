#pragma once

#include <string>

#include "encoders/linear/gs1_element_code128_symbology.h"

namespace tavix {

// SSCC-18: the number of a shipping unit, seventeen digits and a check digit, as the GS1 element (00).
class Sscc18Symbology : public Gs1ElementCode128Symbology {
 public:
  using Gs1ElementCode128Symbology::Gs1ElementCode128Symbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The seventeen digits, filled up with 0 on the left; check digit and identifier may be there or not.
  // Throws BarcodeException for a longer number with another identifier.
  std::u16string ValidateData(const std::u16string& text) const override;
};

}  // namespace tavix
