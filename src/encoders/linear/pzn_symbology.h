#pragma once

#include <string>

#include "encoders/linear/code39_symbology.h"

namespace tavix {

// PZN, the number of a German pharmacy product, in Code 39: seven digits and a check digit, before 2013 six and a check
// digit.
class PznSymbology : public Code39Symbology {
 public:
  using Code39Symbology::Code39Symbology;

  // Up to six digits, or seven that end in the check digit of the first six, are a number of the old form. Throws
  // BarcodeException for a number that has no check digit; such numbers are not issued.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
