#pragma once

#include <string>

#include "encoders/postal/postnet_symbology.h"

namespace tavix {

// PLANET, to track US letters: POSTNET with tall and short bars exchanged, for 11 or 13 digits and a check digit.
class PlanetSymbology : public PostnetSymbology {
 public:
  using PostnetSymbology::PostnetSymbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
