#include "encoders/linear/spaced_characters.h"

#include "encoders/common/text_pattern_helper.h"

namespace tavix {

std::string ToSpacedCharacter(std::string_view widths) { return TextPatternHelper::WideNarrowToElements(widths) + '0'; }

std::string ToSpacedCharacters(std::u16string_view text, std::u16string_view characters,
                               std::span<const std::string_view> widths) {
  std::string elements;
  for (char16_t character : text) elements += ToSpacedCharacter(widths[characters.find(character)]);
  return elements;
}

}  // namespace tavix
