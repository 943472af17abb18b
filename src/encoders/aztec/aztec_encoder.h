#pragma once

#include <string>
#include <string_view>

namespace tavix {

namespace AztecEncoder {

// The whole symbol for a text, whose characters are bytes, as element characters: a line of 1 (dark) and 0 for each row
// of modules, each ended by a line feed.
//
// `error_correction` is in percent of the data. `layers` is 1 to 32 for a full symbol, -1 to -4 for a compact one, 0
// for the smallest symbol that holds the text.
//
// Throws ArgumentException when the text is empty or does not fit, or when there is no symbol with so many layers.
std::string Encode(std::u16string_view bytes, int error_correction, int layers);

}  // namespace AztecEncoder
}  // namespace tavix
