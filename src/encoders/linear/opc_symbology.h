#pragma once

#include <string>

#include "encoders/linear/interleaved25_symbology.h"

namespace tavix {

// Optical product code, on lenses and frames: nine digits and a check digit.
class OpcSymbology : public Interleaved25Symbology {
 public:
  using Interleaved25Symbology::Interleaved25Symbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
