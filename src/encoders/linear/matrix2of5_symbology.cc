#include "encoders/linear/matrix2of5_symbology.h"

#include "encoders/linear/spaced_characters.h"

namespace tavix {

std::string Matrix2of5Symbology::DigitElements(int digit) const {
  return ToSpacedCharacter(kTwoOfFiveDigitWidths[digit]);
}

}  // namespace tavix
