#pragma once

#include <string>
#include <string_view>

namespace tavix {

// The data characters of a GS1 Databar Expanded symbol as bits, written as 0 and 1: whole characters, at least three.
//
// The text is made of elements, an identifier in brackets and its data. Throws BarcodeException for any other text and
// for data that its identifier does not allow.
std::string EncodeExpandedData(std::u16string_view text);

}  // namespace tavix
