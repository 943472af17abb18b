#pragma once

#include <string>

#include "encoders/linear/ean_upc_symbology.h"

namespace tavix {

// UPC-E: a UPC-A number of number system 0 with enough zeros, written in six digits. The check digit is that of the
// long number and has no bars; the sets of the six digits tell it.
class UpcESymbology : public EanUpcSymbology {
 public:
  using EanUpcSymbology::EanUpcSymbology;

  // Throws BarcodeException for a number of system 1 and for one that stands for no UPC-A number.
  std::string Encode(const std::u16string& text) override;

 protected:
  // Six digits: the first, filled up with 0 on the right, or those of a number as it is printed, 0 123456 5.
  std::u16string ValidateData(const std::u16string& text) const override;
  std::span<const DigitGroup> DigitGroups() const override;
};

}  // namespace tavix
