#include "encoders/linear/code39_extended_symbology.h"

#include "symbology/full_ascii_pairs.h"

namespace tavix {

std::string Code39ExtendedSymbology::Encode(const std::u16string& text) {
  std::u16string characters;
  for (char16_t character : RequireCharactersUpTo(text, 127)) {
    const FullAsciiPair pair = ToFullAsciiPair(character);
    if (pair.Shift) characters += pair.Shift;
    characters += pair.Letter;
  }
  return ToCheckedPattern(std::move(characters));
}

}  // namespace tavix
