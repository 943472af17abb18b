#pragma once

#include <string>

#include "encoders/linear/code128_symbology.h"

namespace tavix {

// GS1 element strings in Code 128, each identifier in brackets: (01)95012345678903(10)ABC123. Only elements that GS1
// defines, with data of the right length. The base of the numbers that are one such element.
class Gs1ElementCode128Symbology : public Code128Symbology {
 public:
  using Code128Symbology::Code128Symbology;

  // Throws BarcodeException for a text of another form.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
