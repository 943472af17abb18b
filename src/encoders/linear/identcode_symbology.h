#pragma once

#include <string>
#include <string_view>

#include "encoders/linear/interleaved25_symbology.h"

namespace tavix {

// Identcode of Deutsche Post, which tells one parcel from all others: eleven digits and always a check digit.
class IdentcodeSymbology : public Interleaved25Symbology {
 public:
  using Interleaved25Symbology::Interleaved25Symbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  // The symbol of a number that people read in the given form, a # for each digit, the last one the check digit.
  std::string EncodeInForm(const std::u16string& text, std::u16string_view form);
};

}  // namespace tavix
