#pragma once

#include <string>

#include "encoders/linear/ean_upc_symbology.h"

namespace tavix {

// UPC-A: eleven digits and a check digit. The bars are those of EAN-13 with a 0 in front; the first and the last digit
// stand beside them.
class UpcASymbology : public EanUpcSymbology {
 public:
  using EanUpcSymbology::EanUpcSymbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  std::span<const DigitGroup> DigitGroups() const override;
};

}  // namespace tavix
