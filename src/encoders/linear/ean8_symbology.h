#pragma once

#include <string>

#include "encoders/linear/ean_upc_symbology.h"

namespace tavix {

// EAN-8, for small packages: seven digits and a check digit.
class Ean8Symbology : public EanUpcSymbology {
 public:
  using EanUpcSymbology::EanUpcSymbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  std::span<const DigitGroup> DigitGroups() const override;
};

}  // namespace tavix
