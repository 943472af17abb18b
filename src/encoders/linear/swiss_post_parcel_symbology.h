#pragma once

#include <string>

#include "encoders/linear/code128_symbology.h"

namespace tavix {

// Parcel numbers of Swiss Post, in one of three forms:
//   RA123456785CH        an item number, from eight or nine digits; the ninth is the check digit, computed anew
//   991234567890123456   a long number, from any other count of digits: cut or filled up with 0 on the right
//   1234                 the code of a service that has a symbol of its own
class SwissPostParcelSymbology : public Code128Symbology {
 public:
  using Code128Symbology::Code128Symbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
