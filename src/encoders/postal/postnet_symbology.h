#pragma once

#include <string>

#include "encoders/postal/postal_symbology.h"

namespace tavix {

// POSTNET: a US ZIP code of 5, 9 or 11 digits and a check digit, in tall and short bars.
class PostnetSymbology : public PostalSymbology {
 public:
  explicit PostnetSymbology(GeneratorContext context);

  // Digits beyond the eleventh are left out. Throws BarcodeException for a text without digits.
  std::string Encode(const std::u16string& text) override;

 protected:
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;

  // The symbol of the first `max_digits` digits, with the bars for the 1 and the 0 of the pattern table.
  std::string EncodeDigits(const std::u16string& text, size_t max_digits, char one, char zero);
};

}  // namespace tavix
