#pragma once

#include <string>

#include "encoders/linear/code128_symbology.h"

namespace tavix {

// GS1-128 for labels as they are typed: element strings with or without brackets, (10)ABC(21)12 or 10ABCf2112. Takes
// any ASCII text: identifiers need not be known. Only data of a fixed length, as behind (01), must have that length.
//
// Gs1ElementCode128Symbology is the strict sister.
class Gs1Code128Symbology : public Code128Symbology {
 public:
  using Code128Symbology::Code128Symbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
