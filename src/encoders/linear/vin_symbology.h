#pragma once

#include <string>

#include "encoders/linear/code39_symbology.h"

namespace tavix {

// Vehicle identification number: 17 characters in Code 39, none of them I, O or Q. Spaces are left out.
class VinSymbology : public Code39Symbology {
 public:
  using Code39Symbology::Code39Symbology;

  // A complete number is drawn as it is, since its ninth character is a check character in some countries only. A
  // shorter one is filled up with 0 on the right and gets the check character.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
