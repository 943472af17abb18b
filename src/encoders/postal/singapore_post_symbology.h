#pragma once

#include <string>

#include "encoders/postal/royal_mail_symbology.h"

namespace tavix {

// Singapore Post: the six digits of a postal code with a check character, in the bars of Royal Mail.
class SingaporePostSymbology : public RoyalMailSymbology {
 public:
  explicit SingaporePostSymbology(GeneratorContext context);

  // Fewer digits are filled up with 0 on the left, more are cut. Throws BarcodeException for a text without digits.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
