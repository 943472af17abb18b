#include "encoders/linear/code93_extended_symbology.h"

#include "symbology/code39_patterns.h"
#include "symbology/code93_patterns.h"
#include "symbology/full_ascii_pairs.h"

namespace tavix {

std::string Code93ExtendedSymbology::Encode(const std::u16string& text) {
  std::u16string values;
  for (char16_t character : RequireCharactersUpTo(text, 127)) {
    const FullAsciiPair pair = ToFullAsciiPair(character);
    if (pair.Shift) values += static_cast<char16_t>(kCode93FirstShift + kCode93Shifts.find(pair.Shift));
    values += static_cast<char16_t>(kCode39Characters.find(pair.Letter));
  }
  return ToPattern(std::move(values));
}

}  // namespace tavix
