#include "encoders/linear/ean8_symbology.h"

namespace tavix {

std::string Ean8Symbology::Encode(const std::u16string& text) { return EncodeHalves(ShowNumber(text, 7), "AAAA"); }

std::span<const EanUpcSymbology::DigitGroup> Ean8Symbology::DigitGroups() const {
  static constexpr DigitGroup kGroups[] = {{0, 4, 3, 28}, {4, 4, 36, 28}};
  return kGroups;
}

}  // namespace tavix
