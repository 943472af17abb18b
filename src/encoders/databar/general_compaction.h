#pragma once

#include <string>
#include <string_view>

namespace tavix {

// Appends a text to the bits of a GS1 Databar Expanded symbol, written as 0 and 1, and fills the last character up.
// kFnc1 may stand in it before digits. Throws BarcodeException for a character that the symbology does not have.
//
// The text takes as few bits as its characters allow: digits go in pairs, capitals cost more and all other characters
// the most, and so does every change between these modes.
void AppendGeneralData(std::u16string_view text, std::string& bits);

}  // namespace tavix
