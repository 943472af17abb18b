#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace tavix {

namespace AztecHighLevelEncoder {

// Writes a text, whose characters are bytes, in the codes of the Aztec modes; one element a bit. The result is as short
// as possible, or a few bits longer where modes change all the time. The time is linear in the length of the text.
std::vector<uint8_t> Encode(std::u16string_view bytes);

}  // namespace AztecHighLevelEncoder
}  // namespace tavix
