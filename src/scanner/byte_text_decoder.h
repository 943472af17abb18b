#pragma once

#include <string>

namespace tavix {

// Matrix symbols carry bytes, which readers return one character each. Gives the text that they spell: in Unicode when
// they begin with a byte order mark, else in UTF-8. Bytes that are neither stay one character each, and so does a text
// with other characters than bytes.
std::u16string DecodeByteText(const std::u16string& text);

}  // namespace tavix
