#include "encoders/postal/planet_symbology.h"

namespace tavix {

std::string PlanetSymbology::Encode(const std::u16string& text) { return EncodeDigits(text, {11, 13}, '.', 'F'); }

}  // namespace tavix
