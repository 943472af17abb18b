#include "encoders/linear/gs1_element_code128_symbology.h"

#include "encoders/common/gs1_elements.h"

namespace tavix {

std::string Gs1ElementCode128Symbology::Encode(const std::u16string& text) {
  SetText(text);
  return EncodeValues(JoinGs1Elements(RequireCharactersUpTo(text, 127)));
}

}  // namespace tavix
