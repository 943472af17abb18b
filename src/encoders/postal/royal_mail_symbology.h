#pragma once

#include <string>
#include <string_view>

#include "encoders/postal/postal_symbology.h"

namespace tavix {

// Royal Mail 4-state customer code: a British postcode and delivery point, as in SN34RD1A, with a check character.
class RoyalMailSymbology : public PostalSymbology {
 public:
  explicit RoyalMailSymbology(GeneratorContext context);

  // Draws digits and letters, small ones as capitals; spaces are left out. A text that ends with a bracket, like
  // (SN34RD1AK), brings its own check character. Throws BarcodeException for other characters.
  std::string Encode(const std::u16string& text) override;

 protected:
  RoyalMailSymbology(GeneratorContext context, const PostalSizes& sizes);

  // The whole symbol, with start and stop, for the check character too.
  static std::string ToFourState(std::u16string_view characters);
};

}  // namespace tavix
