#pragma once

#include <string>
#include <string_view>

namespace tavix {

// The UPC-A number, without its check digit, that a UPC-E symbol stands for. `digits` are the number system and the six
// digits of the symbol. Empty when they stand for no number.
std::u16string ExpandUpcE(std::u16string_view digits);

}  // namespace tavix
