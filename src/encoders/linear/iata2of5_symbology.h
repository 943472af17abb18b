#pragma once

#include "encoders/linear/standard2of5_symbology.h"

namespace tavix {

// IATA 2 of 5, for air cargo: Standard 2 of 5 with shorter start and stop, and usually with a check digit.
class Iata2of5Symbology : public Standard2of5Symbology {
 public:
  using Standard2of5Symbology::Standard2of5Symbology;

 protected:
  const TwoOfFiveGuards& Guards() const override { return kIata2of5Guards; }
  bool HasCheckDigit() const override { return UsesUsualChecksum(); }
};

}  // namespace tavix
