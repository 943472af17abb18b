#pragma once

#include <string>

#include "encoders/linear/gs1_element_code128_symbology.h"

namespace tavix {

// EAN-14, also called SCC-14: the number of a trade unit, thirteen digits and a check digit, as the GS1 element (01).
class Ean14Symbology : public Gs1ElementCode128Symbology {
 public:
  using Gs1ElementCode128Symbology::Gs1ElementCode128Symbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The first thirteen digits behind the identifier, which may be there or not, filled up with 0 on the right.
  std::u16string ValidateData(const std::u16string& text) const override;
};

}  // namespace tavix
