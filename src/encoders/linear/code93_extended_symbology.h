#pragma once

#include <string>

#include "encoders/linear/code93_symbology.h"

namespace tavix {

// Code 93 full ASCII: the characters that Code 93 lacks are written as a shift character and a letter.
class Code93ExtendedSymbology : public Code93Symbology {
 public:
  using Code93Symbology::Code93Symbology;

  // Throws BarcodeException for a character above 127.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
