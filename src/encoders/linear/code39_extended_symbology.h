#pragma once

#include <string>

#include "encoders/linear/code39_symbology.h"

namespace tavix {

// Code 39 full ASCII: the characters that Code 39 lacks are written as two of its own.
class Code39ExtendedSymbology : public Code39Symbology {
 public:
  using Code39Symbology::Code39Symbology;

  // Throws BarcodeException for a character above 127.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
