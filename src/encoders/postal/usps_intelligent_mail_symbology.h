#pragma once

#include <string>

#include "encoders/postal/postal_symbology.h"

namespace tavix {

// Intelligent Mail of the US post: a tracking code of 20 digits and a ZIP code of none, 5, 9 or 11 digits in 65 bars.
class UspsIntelligentMailSymbology : public PostalSymbology {
 public:
  explicit UspsIntelligentMailSymbology(GeneratorContext context);

  // Throws BarcodeException for another number of digits, and when the second is above 4.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
