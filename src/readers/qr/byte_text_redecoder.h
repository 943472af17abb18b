#pragma once

#include <string>

namespace tavix {

// Reads a text whose characters are bytes as Unicode, when it looks like that: it begins with a byte order mark, or it
// is UTF-8 with characters beyond ASCII. Every other text is returned as it is.
std::u16string RedecodeByteText(const std::u16string& text);

}  // namespace tavix
