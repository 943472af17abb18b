#pragma once

#include <string>

#include "encoders/linear/code128_symbology.h"

namespace tavix {

// eParcel of Australia Post: a text of 29 characters in fixed fields, of which the article number is shown.
class AustralianPosteParcelSymbology : public Code128Symbology {
 public:
  using Code128Symbology::Code128Symbology;

  // Throws InvalidCodeException for a text of another form.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
