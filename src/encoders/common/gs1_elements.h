#pragma once

#include <string>
#include <string_view>

namespace tavix {

// The identifier in brackets with which a text begins, two to four digits, or nothing. Other brackets are data.
std::u16string_view Gs1IdentifierAt(std::u16string_view text);

// GS1 elements with their identifiers in brackets, (01)95012345678903(10)ABC123, as a symbol carries them: without
// brackets, kFnc1 in front and behind data of variable length that another element follows.
//
// Throws BarcodeException for text of another form, an unknown identifier or data of a wrong length.
std::u16string JoinGs1Elements(std::u16string_view text);

}  // namespace tavix
