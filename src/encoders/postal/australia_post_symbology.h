#pragma once

#include <string>

#include "encoders/postal/postal_symbology.h"

namespace tavix {

// Australia Post: a delivery point of eight digits, in two formats with a text of the customer behind it, protected by
// error correction.
class AustraliaPostSymbology : public PostalSymbology {
 public:
  explicit AustraliaPostSymbology(GeneratorContext context);

  // Throws BarcodeException unless the text begins with eight digits and the customer's text has characters of the
  // symbology only.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
