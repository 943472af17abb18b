#include "encoders/linear/upc_a_symbology.h"

namespace tavix {

std::string UpcASymbology::Encode(const std::u16string& text) { return EncodeHalves(ShowNumber(text, 11), "AAAAAA"); }

std::span<const EanUpcSymbology::DigitGroup> UpcASymbology::DigitGroups() const {
  // The outer digits keep the long bars of the guards.
  static constexpr DigitGroup kGroups[] = {{1, 5, 10, 35}, {6, 5, 50, 35}};
  return kGroups;
}

}  // namespace tavix
