#pragma once

#include <string>

#include "encoders/linear/identcode_symbology.h"

namespace tavix {

// Leitcode of Deutsche Post, which routes a parcel: postal code, street, house and product in thirteen digits, and
// always a check digit.
class LeitcodeSymbology : public IdentcodeSymbology {
 public:
  using IdentcodeSymbology::IdentcodeSymbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
