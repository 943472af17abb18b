#pragma once

#include <string>

#include "encoders/linear/ean_upc_symbology.h"

namespace tavix {

// EAN-13: twelve digits and a check digit. The first digit has no bars of its own; the sets of the next six tell it.
class Ean13Symbology : public EanUpcSymbology {
 public:
  using EanUpcSymbology::EanUpcSymbology;

  std::string Encode(const std::u16string& text) override;

 protected:
  std::span<const DigitGroup> DigitGroups() const override;
};

// Book numbers: one from before 2007, nine digits and a check character, gets 978 in front.
class IsbnSymbology : public Ean13Symbology {
 public:
  using Ean13Symbology::Ean13Symbology;

  std::string Encode(const std::u16string& text) override;
};

// Periodicals: 977, the seven digits of the ISSN without its own check character, and two for the variant.
class IssnSymbology : public Ean13Symbology {
 public:
  using Ean13Symbology::Ean13Symbology;

  std::string Encode(const std::u16string& text) override;
};

// Printed music: 979-0 and the eight digits that once followed the letter M.
class IsmnSymbology : public Ean13Symbology {
 public:
  using Ean13Symbology::Ean13Symbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
