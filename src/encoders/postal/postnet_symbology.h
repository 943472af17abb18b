#pragma once

#include <initializer_list>
#include <string>

#include "encoders/postal/postal_symbology.h"

namespace tavix {

// POSTNET: a US ZIP code of 5, 9 or 11 digits and a check digit, in tall and short bars.
class PostnetSymbology : public PostalSymbology {
 public:
  explicit PostnetSymbology(GeneratorContext context);

  // Digits beyond the eleventh are left out. Throws BarcodeException for a text with another number of digits.
  std::string Encode(const std::u16string& text) override;

 protected:
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;

  // The symbol with the bars for the 1 and the 0 of the pattern table. `lengths` ascend; of more digits the last ones
  // are left out.
  std::string EncodeDigits(const std::u16string& text, std::initializer_list<size_t> lengths, char one, char zero);
};

}  // namespace tavix
