#pragma once

#include <string>

#include "encoders/linear/standard2of5_symbology.h"

namespace tavix {

// Matrix 2 of 5: a digit is three bars and the two spaces between them.
class Matrix2of5Symbology : public Standard2of5Symbology {
 public:
  using Standard2of5Symbology::Standard2of5Symbology;

 protected:
  const TwoOfFiveGuards& Guards() const override { return kMatrix2of5Guards; }
  std::string DigitElements(int digit) const override;
};

}  // namespace tavix
